import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

/** Orders and state of a group in the automatic city war. */
export class PlayerGroupsAutoCityInfo {
  cityIds: number[] = [];
  /** 1: the group prefers cities to which its legion has called the members. */
  fireSet = 1;
  /** 1: the group goes only to cities of its own legion. */
  havePlayerSet = 1;
  /** 1: the group prefers the city with the fewest waiting groups. */
  playerMinSet = 1;
  endTime = 0;
  curCityId = 0;
  /** Fatigue of the group in percent, below 100. */
  curPl = 0;
  count = 0;

  /** Takes over the orders that the server has sent. */
  setData(info: Messages['ProtoGroups.AutoGroupCitySet']): void {
    const { fireSet: prefersCalledCities, havePlayerSet: onlyOwnCities, playerMinSet: prefersFewestGroups } = info;
    this.fireSet = prefersCalledCities;
    this.havePlayerSet = onlyOwnCities;
    this.playerMinSet = prefersFewestGroups;
    this.cityIds = [...info.cityIds];
    this.curCityId = info.curCityId;
    this.count = info.count;
    this.endTime = num(info.endTime);
    // The last two digits are the fatigue in percent.
    this.curPl = Math.floor(num(info.curPl) % 100);
  }

  clearData(): this {
    return Object.assign(this, { cityIds: [], fireSet: 1, havePlayerSet: 1, playerMinSet: 1 });
  }
}
