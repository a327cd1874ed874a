import { ComPublicData } from '../core/ComPublicData';

/** Parameters of the notice that an event has begun or will begin soon. */
export class ActivityOpenningParam extends ComPublicData {
  ActivityNowID = 0;
  /** Start time from which the notice counts down; 0 for a notice without an end. */
  ActivityStartTime = 0;
}
