import type { Messages } from '../generated/proto/messages';

/** Orders of a group in the automatic dispatch to the field map. */
export class PlayerGroupsAutoQHInfo {
  /** Ids of the resources to collect, separated by commas; "-1" for none. */
  resourceStr = '';
  /** Levels of the resources, "lowest:highest"; "-1" for none. */
  resourceLvStr = '';
  /** Levels of the monsters to hunt, "lowest:highest"; "-1" for none. */
  monsterLvStr = '';
  /** 1: the dispatch continues after a lost fight. */
  failContinue = 0;

  setData({ resourceStr, resourceLvStr, monsterLvStr, failContinue }: Messages['ProtoGroups.AutoGroupQHSet']): void {
    this.resourceStr = resourceStr;
    this.resourceLvStr = resourceLvStr;
    this.monsterLvStr = monsterLvStr;
    this.failContinue = failContinue;
  }

  clearData(): this {
    return Object.assign(this, { resourceStr: '', resourceLvStr: '', monsterLvStr: '', failContinue: 0 });
  }
}
