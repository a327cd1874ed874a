import type { UiObject } from '../../engine/ui/UiObject';
import { ComPublicData } from '../../core/ComPublicData';

/** Position of the bubble, seen from the component to which it points. */
export enum BubblePosition {
  BELOW,
  BELOW_LEFT,
  ABOVE,
  /** Above, with more distance. */
  HIGH_ABOVE,
}

/** Up to four rewards, shown in a bubble beside a chest or button. */
export class CommonBoxReviewData extends ComPublicData {
  reward = '';
  title = '';
  /** The component to which the bubble points. */
  BoxCom: UiObject | null = null;
  ArrowState = BubblePosition.BELOW;
  resizeOffScreen = true;
  scale = 1;
}
