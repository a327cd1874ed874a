import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent } from '../engine/ui/UiComponent';
import { updateLeginFlag } from '../legion/legionNames';

/** Setting with the flag that is shown for a server without a flag. */
const NO_SERVER_FLAG_SETTING = 1022068;

/** Kind of a flag. The values select how the flag is displayed (pages of the controller `type`). */
export enum FlagOf {
  SERVER = 5,
  NONE = 6,
  RANKED = 7,
}

export function showServerFlag(flag: UiComponent, drawn: string, type: FlagOf): void {
  updateLeginFlag(flag, drawn || TemplateReader.getGameConfig(NO_SERVER_FLAG_SETTING));
  flag.setPage('type', drawn ? type : FlagOf.NONE);
}
