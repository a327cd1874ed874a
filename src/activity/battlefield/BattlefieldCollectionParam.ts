import { ActivityParam } from '../ActivityParam';

/** One of the battlefield events, and the activity that holds them together. */
export class BattlefieldCollectionParam extends ActivityParam {
  constructor(
    readonly activityID: number,
    readonly actDefineID: number,
  ) {
    super();
    this.defaultActID = activityID;
  }
}
