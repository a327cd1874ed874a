/*
 * Tells the record window which event's prizes it has to list.
 */
import { ComPublicData } from '../../core/ComPublicData';

export class ActivityRecruitLimitedTimeRecordData extends ComPublicData {
  activityId = 0;
}
