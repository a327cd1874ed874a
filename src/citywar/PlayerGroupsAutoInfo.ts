import { Pool } from '../engine/Pool';
import type { Messages } from '../generated/proto/messages';
import { AutoState } from './AutoState';
import { PlayerGroupsAutoCityInfo } from './PlayerGroupsAutoCityInfo';
import { PlayerGroupsAutoQHInfo } from './PlayerGroupsAutoQHInfo';

const POOL_NAME = 'PlayerGroupsAutoInfo';

/** Automatic dispatch of a troop group. */
export class PlayerGroupsAutoInfo {
  /** Remaining length of the automatic dispatch: minutes in the city war, number of marches on the field map. */
  autoNum = 0;
  autoMaxNum = 0;
  autoState = AutoState.NORMAL;
  readonly autoCityInfo = new PlayerGroupsAutoCityInfo();
  readonly autoQHInfo = new PlayerGroupsAutoQHInfo();
  /** Uids of the groups that a request removes from the automatic dispatch. */
  delGroupUids: number[] = [];

  static create(): PlayerGroupsAutoInfo {
    return Pool.take(POOL_NAME, () => new PlayerGroupsAutoInfo());
  }

  /** Takes over the automatic dispatch that the server has sent. */
  setData(info: Messages['ProtoGroups.AutoGroupSet']): void {
    const { citySet: cityOrders, qhSet: fieldMapOrders } = info;
    this.autoNum = info.num;
    this.autoMaxNum = info.maxnum;
    this.autoState = info.autoState;
    const waitsForCity = this.autoState === AutoState.CITY_IDLE;
    if (waitsForCity) {
      // The client does not know the orders of a waiting group.
      this.autoCityInfo.clearData();
      this.autoQHInfo.clearData();
      return;
    }
    if (cityOrders) this.autoCityInfo.setData(cityOrders);
    if (fieldMapOrders) this.autoQHInfo.setData(fieldMapOrders);
  }

  clearData(): this {
    this.autoCityInfo.clearData();
    this.autoQHInfo.clearData();
    return Object.assign(this, { autoNum: 0, autoState: AutoState.NORMAL, delGroupUids: [] });
  }

  recover(): void {
    Pool.recover(POOL_NAME, this.clearData());
  }
}
