import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { updateLeginFlag } from '../../legion/legionNames';

/** Setting with the flag that is shown for a server without a flag. */
const NO_SERVER_FLAG_SETTING = 1022068;

/** Kind of a flag. The values select how the flag is displayed (pages of the controller `type`). */
export enum FlagOf {
  SERVER = 5,
  NONE = 6,
  RANKED = 7,
}

/** Shows the flag that a server has chosen, or a plain one if it has none. */
export function showServerFlag(flag: UiComponent, chosenFlag: string, type: FlagOf): void {
  updateLeginFlag(flag, chosenFlag || TemplateReader.getGameConfig(NO_SERVER_FLAG_SETTING));
  flag.setPage('type', chosenFlag ? type : FlagOf.NONE);
}
