import { ComPublicData } from '../../core/ComPublicData';

/** The content to show: that of the box item `boxID`, or if that is 0, the reward entries in `rewardsInfo`. */
export class BoxViewInfoPopupData extends ComPublicData {
  boxID = 0;
  rewardsInfo = '';
}
