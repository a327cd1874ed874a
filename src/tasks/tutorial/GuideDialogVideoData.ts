/*
 * Parameters of `GuideDialogVideo`, which runs `successCallback` as soon as it is displayed.
 */
import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';

export class GuideDialogVideoData extends ComPublicData {
  guideStep = 0;
  successCallback: Callback | null = null;
}
