import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

/** How a group fights in the automatic city war. */
export class PlayerGroupsAutoCityInfo {
  cityIds: number[] = [];
  fireSet = 1;
  havePlayerSet = 1;
  playerMinSet = 1;
  endTime = 0;
  curCityId = 0;
  /** Fatigue below 100. */
  curPl = 0;
  count = 0;

  setData(info: Messages['ProtoGroups.AutoGroupCitySet']): void {
    const { fireSet, havePlayerSet, playerMinSet, cityIds, curCityId, count } = info;
    this.fireSet = fireSet;
    this.havePlayerSet = havePlayerSet;
    this.playerMinSet = playerMinSet;
    this.cityIds = [...cityIds];
    this.curCityId = curCityId;
    this.count = count;
    this.endTime = num(info.endTime);
    this.curPl = Math.floor(num(info.curPl) % 100);
  }

  clearData(): this {
    return Object.assign(this, { cityIds: [], fireSet: 1, havePlayerSet: 1, playerMinSet: 1 });
  }
}
