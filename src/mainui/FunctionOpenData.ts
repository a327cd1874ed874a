import { ComPublicData } from '../core/ComPublicData';
import type { UiObject } from '../engine/ui/UiObject';
import type { FunctionRow } from '../core/functionTargets';

/** Where the icon of the presented game feature or activity flies: values of `flyType`. */
export enum FlyTo {
  /** The icon flies to the feature's own icon or button in the main interface. */
  MAIN_INTERFACE,
  TARCOM,
}

/** What the window presents: the game features unlocked by a new level, one activity, or one game feature. */
export class FunctionOpenData extends ComPublicData {
  /** The level before the last level-up, or 0 if the window does not present a new level. */
  lastPlayerLv = 0;
  actId = 0;
  funInfo: FunctionRow | null = null;
  flyType = FlyTo.MAIN_INTERFACE;
  tarCom: UiObject | null = null;
  /** Key that is saved when the flight of the icon has ended, so that the flight is not shown again. */
  str_btnKey = '';
}
