import { AutoState } from '../../../src/citywar/AutoState';
import { HeroCityWarState } from '../../../src/citywar/HeroCityWarState';
import { HeroState } from '../../../src/citywar/HeroState';
import { PlayerGroupsData } from '../../../src/citywar/PlayerGroupsData';
import { BattleType } from '../../../src/core/BattleType';
import { BagData } from '../../../src/items/BagData';
import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { phantoms } from './hero-phantoms';
import { heroes } from './heroes';

const CITY = 4;
const REVIVAL = 20301;

/** One of each place where a group can be. */
export function groups(): void {
  heroes();
  const put = (uid: number, name: string, heroStr: string, more: object = {}) =>
    PlayerGroupsData.inst.put(
      Object.assign(decode('ProtoGroups.PlayerGroups', new Uint8Array()), {
        uid,
        name,
        heroStr,
        createts: uid,
        hpRateStr: '10000',
        ...more,
      }),
    );
  PlayerGroupsData.clearData();
  put(1, 'Vanguard', '1001,1006,1016,1023,1002,-1');
  put(2, 'Hunters', '1001,1006,1016,-1,-1,-1', {
    state: HeroState.RMAP,
    secstate: HeroCityWarState.RMAP_Hunting,
    hpStr: '1001,4500;1006,8000',
  });
  put(3, 'Wall', '1023,1002,1016,-1,-1,-1', {
    state: HeroState.CITY_WAR,
    secstate: HeroCityWarState.DEAD,
    param: `${CITY},0,2`,
    battleUid: 33,
  });
  put(4, 'Reserve', '1002,-1,-1,-1,-1,-1', { state: HeroState.CAMP, battleUid: 34 });
  put(5, 'Raiders', '1016,1001,-1,-1,-1,-1', {
    state: HeroState.CITY_AUTO,
    groupSet: { num: 40, maxnum: 60, autoState: AutoState.CITY, citySet: { curCityId: CITY, curPl: 35n, cityIds: [] } },
  });
}

export const panels: PanelSamples = {
  PHANTOM_SELECT: () => {
    groups();
    phantoms();
    return { groupUid: 1 };
  },
  FORCE_MAIN: groups,
  COMMON_GROUP_DISPATCH: () => {
    groups();
    BagData.inst.updateItem(
      Object.assign(decode('ProtoItem.ItemInfo', new Uint8Array()), { itemId: REVIVAL, num: 60n }),
    );
    return { nType: HeroState.CITY_WAR, nFormationID: BattleType.COMBAT_TYPE_GCZ, strTypeParam: `${CITY},2` };
  },
};
