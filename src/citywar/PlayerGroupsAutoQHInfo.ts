import type { Messages } from '../generated/proto/messages';

/** What a group does by itself on the field map. */
export class PlayerGroupsAutoQHInfo {
  /** Resources to collect, "-1" for none. */
  resourceStr = '';
  /** "lowest:highest" */
  resourceLvStr = '';
  monsterLvStr = '';
  /** 1: it goes on after a lost fight. */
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
