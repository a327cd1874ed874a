import { ComPublicData } from '../../core/ComPublicData';
import type { UiObject } from '../../engine/ui/UiObject';

/** What the tutorial asks the player to tap. */
export class GuideDialogMaskData extends ComPublicData {
  com: UiObject | null = null;
  /** Percent. */
  maskAlpha = 0;
  action = '';
  step = 0;
  /** The player taps the target. */
  tapped: (() => void) | null = null;
}
