import { ComPublicData } from '../core/ComPublicData';

/** Parameters of `ActivityExchangeValue`: the activity, and the id of the row with the exchange offer. */
export class ActivityExchangeParam extends ComPublicData {
  activityId = 0;
  temID = 0;
}
