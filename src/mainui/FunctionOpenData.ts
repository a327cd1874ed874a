import { ComPublicData } from '../core/ComPublicData';
import type { UiObject } from '../engine/ui/UiObject';
import type { FunctionRow } from '../core/functionTargets';

/** What the window presents: the game features unlocked by a new level, one activity, or one game feature. */
export class FunctionOpenData extends ComPublicData {
  /** The level before the last level-up, or 0 if the window does not present a new level. */
  lastPlayerLv = 0;
  actId = 0;
  funInfo: FunctionRow | null = null;
  /** 1: the icon flies to `tarCom`. 0: the window finds the target itself. */
  flyType = 0;
  tarCom: UiObject | null = null;
  /** Key that is saved when the flight of the icon has ended, so that the flight is not shown again. */
  str_btnKey = '';
}
