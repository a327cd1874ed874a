import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';

export class GuideInputNameData extends ComPublicData {
  successCallback: Callback | null = null;
  nextCallback: Callback | null = null;
  /** Opacity of the dark layer behind the window, in percent. */
  maskAlpha = 80;
}
