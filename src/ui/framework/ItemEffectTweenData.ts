import type { Callback } from '../../engine/Callback';
import type { UiObject } from '../../engine/ui/UiObject';

/** One reward on its way from where it was won to the control that leads to it. */
export class ItemEffectTweenData {
  /** The reward as "type:id:count". */
  data = '';
  dropCom: UiObject | null = null;
  /** Where it starts on the stage without a `dropCom`. */
  dropComX = 0;
  dropComY = 0;
  dropOffsetX = 0;
  targetCom: UiObject | null = null;
  delay = 0;
  handler: Callback | null = null;
  /** A picture of the target lies above everything while rewards land on it. */
  isShowBtn = false;
  /** The same without a `dropCom`. */
  isForceShowTargetCom = false;
  aniCom = '';
}
