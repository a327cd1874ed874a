import { ComPublicData } from '../core/ComPublicData';

/** An offer of an exchange. */
export class ActivityExchangeParam extends ComPublicData {
  activityId = 0;
  temID = 0;
}
