import { ActivityParam } from '../ActivityParam';

/**
 * Parameters of a battlefield event's page: the activity that contains all events, and the id of this event in the
 * table `ActivityDefine`.
 */
export class BattlefieldCollectionParam extends ActivityParam {
  constructor(
    readonly activityID: number,
    readonly actDefineID: number,
  ) {
    super();
    this.defaultActID = activityID;
  }
}
