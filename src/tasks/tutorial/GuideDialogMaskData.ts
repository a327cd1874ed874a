import { ComPublicData } from '../../core/ComPublicData';
import type { UiObject } from '../../engine/ui/UiObject';

/** Parameters of `GuideDialogMask`: the target that the player must tap. */
export class GuideDialogMaskData extends ComPublicData {
  com: UiObject | null = null;
  /** Opacity of the dark areas, in percent. */
  maskAlpha = 0;
  action = '';
  step = 0;
  /** Called when the player taps the target. */
  tapped: (() => void) | null = null;
}
