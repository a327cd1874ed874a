import type { Callback } from '../../engine/Callback';
import type { UiObject } from '../../engine/ui/UiObject';

/** A reward that flies from the component `dropCom` to the control `targetCom`. */
export class ItemEffectTweenData {
  /** The reward as "type:id:count". */
  data = '';
  dropCom: UiObject | null = null;
  /** Start position on the stage, for a reward without a `dropCom`. */
  dropComX = 0;
  dropComY = 0;
  dropOffsetX = 0;
  targetCom: UiObject | null = null;
  delay = 0;
  handler: Callback | null = null;
  /**
   * Shows a picture of `targetCom` above everything while the rewards arrive there. Has no effect without a `dropCom`.
   */
  isShowBtn = false;
  /** Like `isShowBtn`, but also without a `dropCom`. */
  isForceShowTargetCom = false;
  aniCom = '';
}
