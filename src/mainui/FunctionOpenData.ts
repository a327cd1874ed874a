import { ComPublicData } from '../core/ComPublicData';
import type { UiObject } from '../engine/ui/UiObject';
import type { FunctionRow } from '../core/functionTargets';

/** What is new: the functions of a level, one activity, or one function. */
export class FunctionOpenData extends ComPublicData {
  /** The level before; above 0 after a level-up. */
  lastPlayerLv = 0;
  actId = 0;
  funInfo: FunctionRow | null = null;
  /** 1: the icon flies to `tarCom`. */
  flyType = 0;
  tarCom: UiObject | null = null;
  /** Remembered once the flight was seen. */
  str_btnKey = '';
}
