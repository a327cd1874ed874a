import type { UiObject } from '../../engine/ui/UiObject';
import { ComPublicData } from '../../core/ComPublicData';

/** Up to four rewards in a bubble beside a chest or button. */
export class CommonBoxReviewData extends ComPublicData {
  reward = '';
  title = '';
  /** What the bubble points at. */
  BoxCom: UiObject | null = null;
  /** 0 below it, 1 below and to the left, 2 above, 3 above its own height. */
  ArrowState = 0;
  resizeOffScreen = true;
  scale = 1;
}
