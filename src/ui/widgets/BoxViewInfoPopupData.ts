import { ComPublicData } from '../../core/ComPublicData';

/** A box item, or a reward text to look into. */
export class BoxViewInfoPopupData extends ComPublicData {
  boxID = 0;
  rewardsInfo = '';
}
