import { ComPublicData } from '../core/ComPublicData';

/** A notice that something has begun, or soon will. */
export class ActivityOpenningParam extends ComPublicData {
  ActivityNowID = 0;
  /** What its time counts from; 0 for a notice without an end of its own. */
  ActivityStartTime = 0;
}
