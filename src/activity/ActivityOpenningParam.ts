import { ComPublicData } from '../core/ComPublicData';

/** Parameters of the notice that an event has begun or will begin soon. */
export class ActivityOpenningParam extends ComPublicData {
  ActivityNowID = 0;
  /** Server time at which the countdown in the notice begins; 0 for a notice without a countdown. */
  ActivityStartTime = 0;
}
