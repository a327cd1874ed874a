import type { Callback } from '../../engine/Callback';
import type { UiObject } from '../../engine/ui/UiObject';

/** One reward that flies from the place where it was won to a control. */
export class ItemEffectTweenData {
  /** The reward as "type:id:count". */
  data = '';
  dropCom: UiObject | null = null;
  /** Start position on the stage if there is no `dropCom`. */
  dropComX = 0;
  dropComY = 0;
  dropOffsetX = 0;
  targetCom: UiObject | null = null;
  delay = 0;
  handler: Callback | null = null;
  /** Shows a picture of the target above everything while the rewards arrive. Needs a `dropCom`. */
  isShowBtn = false;
  /** Like `isShowBtn`, but also without a `dropCom`. */
  isForceShowTargetCom = false;
  aniCom = '';
}
