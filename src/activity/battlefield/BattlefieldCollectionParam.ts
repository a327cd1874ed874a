import { ActivityParam } from '../ActivityParam';

/** Parameters of a battlefield event's page: the activity that contains all events, and the define id of this event. */
export class BattlefieldCollectionParam extends ActivityParam {
  constructor(
    readonly activityID: number,
    readonly actDefineID: number,
  ) {
    super();
    this.defaultActID = activityID;
  }
}
