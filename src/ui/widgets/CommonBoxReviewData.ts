import type { UiObject } from '../../engine/ui/UiObject';
import { ComPublicData } from '../../core/ComPublicData';

/** Up to four rewards, shown in a bubble beside a chest or button. */
export class CommonBoxReviewData extends ComPublicData {
  reward = '';
  title = '';
  /** The component to which the bubble points. */
  BoxCom: UiObject | null = null;
  /** Position of the bubble: 0 below `BoxCom`, 1 below and to the left, 2 above, 3 above with more distance. */
  ArrowState = 0;
  resizeOffScreen = true;
  scale = 1;
}
