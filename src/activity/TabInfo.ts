import { isShowRedDot } from './activityDots';

/** A tab of an activity dialog: one activity, one of several tabs of the same activity, or a group of activities. */
export class TabInfo {
  tabName = '';
  /** Ids of the activities in a group. */
  aryActID: number[] = [];

  constructor(
    /** Id of the activity or of the group. */
    public id: number,
    public sort: number,
    public groupID = 0,
  ) {}

  /** Id of the activity that opens when the tab is tapped. */
  get first(): number {
    return this.groupID ? this.aryActID[0] : this.id;
  }

  /** Ids of all activities in the tab. */
  get members(): number[] {
    return this.groupID ? this.aryActID : [this.id];
  }

  isContain(activityId: number): boolean {
    return this.members.includes(activityId);
  }

  /** Whether there is something to claim or to do in the tab. */
  isShowRedDot(): boolean {
    return this.members.some((id) => isShowRedDot(id, this.groupID ? '' : this.tabName));
  }
}
