type Waiting = [groupUid: string, look: string];

/** Groups of one side that wait to enter a battle line. */
export class GroupLineData {
  num = 0;
  /** Previous value of `num`. The displayed number counts up from this value to `num`. */
  oldnum = 0;
  aniplay = false;
  /** Id of the hero who leads the player's first group in this queue. */
  icon = '';
  /** The player's own groups that wait in this queue. */
  myGroup: Waiting[] = [];

  /**
   * Sets the groups from "count,uid_look,…": the number of all waiting groups, then the uid and `look` of each of the
   * player's own groups. `look` contains the ids of the pictures of its hero and soldiers.
   */
  set data(text: string) {
    const [count, ...own] = (text || '0').split(',');
    this.num = Number(count) || 0;
    const pairs = own.map((entry) => entry.split('_'));
    this.myGroup = pairs.filter((pair): pair is Waiting => pair.length === 2);
    this.icon = pairs[0]?.length === 2 ? leaderOf(pairs[0][1]) : '';
  }

  addGroup(pair: Waiting): void {
    this.myGroup.push(pair);
    this.icon ||= leaderOf(pair[1]);
  }

  removeGroup(groupUid: number | string): void {
    const at = this.myGroup.findIndex(([uid]) => Number(uid) === Number(groupUid));
    if (at >= 0) this.myGroup.splice(at, 1);
    this.icon = this.myGroup.length ? leaderOf(this.myGroup[0][1]) : '';
  }

  setnum(count: number, animated = false): void {
    if (count === this.num) return;
    if (animated) {
      this.oldnum = this.num;
      this.aniplay = true;
    }
    this.num = count;
  }
}

const leaderOf = (look: string) => look.split(':')[0];
