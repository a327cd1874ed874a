import { AutoState } from '../../../src/citywar/AutoState';
import { HeroCityWarState } from '../../../src/citywar/HeroCityWarState';
import { CityWarLogic } from '../../../src/citywar/CityWarLogic';
import { HeroState } from '../../../src/citywar/HeroState';
import { PlayerGroupsData } from '../../../src/citywar/PlayerGroupsData';
import { CityWarData } from '../../../src/citywar/war/CityWarData';
import { CityWarGroupData } from '../../../src/citywar/war/CityWarGroupData';
import { BattleType } from '../../../src/core/BattleType';
import { SysGameConfig } from '../../../src/core/SysGameConfig';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { TimeUtil } from '../../../src/core/TimeUtil';
import { HeroData } from '../../../src/hero/heroes/HeroData';
import { BagData } from '../../../src/items/BagData';
import { LegionData } from '../../../src/legion/LegionData';
import { CharData } from '../../../src/player/CharData';
import { PropertySLogic } from '../../../src/player/PropertySLogic';
import { decode } from '../../../src/proto/Proto';
import { CityData } from '../../../src/worldmap/CityData';
import { CityState, Side } from '../../../src/worldmap/cityRules';
import { WMapCityClass } from '../../../src/worldmap/WMapCityClass';
import { WorldMapData } from '../../../src/worldmap/WorldMapData';
import type { PanelSamples } from '../panels';
import { phantoms } from './hero-phantoms';
import { territory } from './legion';

const CITY = 4;
/** A city that legions free in crusades (attacks planned for a fixed hour). */
const OLD_HARBOUR = 1001;
const REVIVAL = 20301;
/** A legion that is the player's enemy. */
const STORMWATCH = 6;

/** Heroes of a player in the middle of the game: id, level, stars and power. Each belongs to one troop group only. */
const HEROES = [
  [1001, 58, 5, 41_200],
  [1006, 55, 4, 36_900],
  [1016, 57, 5, 52_700],
  [1023, 52, 4, 33_100],
  [1002, 49, 3, 18_400],
  [1003, 47, 3, 17_300],
  [1008, 51, 4, 30_500],
  [1028, 44, 3, 24_800],
  [1007, 40, 2, 12_100],
  [1012, 38, 2, 14_600],
  [1004, 33, 2, 9_300],
  [1302, 36, 2, 11_900],
  [1101, 35, 3, 13_700],
  [1203, 31, 2, 8_800],
];

/** Ids of the cities that the player's legion holds. */
const ownCities = () =>
  TemplateReader.getTemplateArray(TemplateReader.CITY)
    .map(({ id }) => id)
    .filter((id) => CityData.inst.getCityInfo(id)?.isMyLegion());

/** A troop group in each state that a group can have. Most of them have a look that the player has chosen. */
export function groups(): void {
  phantoms();
  for (const [id, lv, star, power] of HEROES)
    HeroData.setHeroProp(
      Object.assign(decode('ProtoHero.HeroInfo', new Uint8Array()), {
        heroUid: BigInt(id),
        defId: id,
        lv,
        star,
        rank: 2,
        power: BigInt(power),
      }),
    );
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
  put(1, 'Lions', '1016,1001,1006,1023,1002,-1', { showPhantomBodyInfo: '305,355' });
  put(2, 'Hawks', '1008,1003,1028,-1,-1,-1', {
    state: HeroState.RMAP,
    secstate: HeroCityWarState.RMAP_Hunting,
    hpStr: '1008,4500;1003,8000',
    showPhantomBodyInfo: '304,353',
    groupSet: {
      num: 12,
      maxnum: 20,
      autoState: AutoState.RMAP,
      qhSet: { resourceStr: '10004,10005,10002', resourceLvStr: '6:6', monsterLvStr: '9:9', failContinue: 1 },
    },
  });
  put(3, 'Wall', '1007,1012,-1,-1,-1,-1', {
    state: HeroState.CITY_WAR,
    secstate: HeroCityWarState.DEAD,
    param: `${CITY},0,2`,
    battleUid: 33,
    showPhantomBodyInfo: '303,352',
  });
  put(4, 'Team 4', '1302,-1,-1,-1,-1,-1', { state: HeroState.CAMP, battleUid: 34 });
  const cityOrders = (curCityId: number, curPl: bigint) => ({
    num: 120,
    maxnum: 240,
    autoState: AutoState.CITY,
    citySet: { curCityId, curPl, cityIds: ownCities(), fireSet: 1, havePlayerSet: 0, playerMinSet: 1 },
  });
  put(5, 'Foxes', '1004,-1,-1,-1,-1,-1', {
    state: HeroState.CITY_AUTO,
    showPhantomBodyInfo: '302,354',
    groupSet: cityOrders(CITY, 35n),
  });
  put(6, 'North', '1101,1203,-1,-1,-1,-1', { state: HeroState.CITY_AUTO, groupSet: cityOrders(2, 12n) });
}

/**
 * A city war in which the player attacks. On both sides some groups fight and some wait; others guard the city
 * automatically.
 */
export function war(cityId = CITY, attackers = LegionData.inst.m_nID || 7, defenders = STORMWATCH): CityWarData {
  groups();
  const fullHealth = 5000;
  /** The text form of a group. `look` is "leader:hero:troop", `place` "line,grid,is fighting,side". */
  const group = (uid: number, look: string, name: string, health: number, place: string, more = '0,0,0,0,3000,0') =>
    `${uid},${look},${name},${fullHealth},${health},${place},${more}`;
  /** A fatigue code is 1000 times the victories before a group tires, plus its fatigue in percent. */
  const ofPlayer = (legion: number, victories: number, fatigue: number) => `1,${legion},${victories},9,${fatigue},0,0,`;
  const data = (CityWarLogic.cityWarData = new CityWarData());
  data.data = Object.assign(decode('ProtoCityWar.CityWarEnterResp', new Uint8Array()), {
    cityId,
    warType: 1,
    myType: 1,
    defName: '',
    atkLeft: 6,
    defLeft: 2,
    defNpcLeft: 3,
    defTotalNpc: 8,
    atkGroupline2: '2,9_1016:1016:101',
    defGroupline1: '1',
    batEndTime: -1,
    groups: [
      group(1, '1016:1016:159', 'Anna', 4300, '0,7,1,0', `${ofPlayer(attackers, 4, 3012)},101,102`),
      group(2, '1008:1008:152', 'Boris', 3100, '1,7,1,0', ofPlayer(attackers, 1, 3000)),
      group(3, '1001:1001:101', 'Leandros', 4700, '2,6,0,0', ofPlayer(attackers, 0, 3000)),
      group(4, '1007:1007:101', 'Shield Line', 3600, '1,8,1,1', '0,0,1,0,3000,0'),
      group(5, '1210:1210:103', 'Longbows', 5000, '2,9,0,1'),
      group(6, '1023:1023:153', 'Clara', 2400, '0,8,1,1', ofPlayer(defenders, 6, 3028)),
      group(7, '1207:1207:102', 'Long Spears', 5000, '1,10,0,1'),
      group(8, '1006:1006:110', 'Wei Lan', 5000, '0,6,0,0', ofPlayer(attackers, 0, 3000)),
    ],
  });
  return data;
}

/** The player has won all cities of the campaign and has teams on the field map. */
function cities(): void {
  territory();
  for (const { id } of TemplateReader.getTemplateArray(TemplateReader.CITY))
    WorldMapData.WCityDataS.set(id, Object.assign(new WMapCityClass().setId(id), { passValid: true }));
  PropertySLogic.recvUpdateInfo({
    propertySInfo: {
      totalAttr: { unit: 3, smoney: 1e9, sfood: 1e9, swood: 1e9, sstone: 1e9 },
      techAttr: [],
      factionAttr: [],
      buildAttr: [],
      createBuildAttr: [],
    },
  });
}

function automatic(): void {
  cities();
  groups();
  Object.assign(CharData.m_aryBaseAttr, {
    [SysGameConfig.PLAYER_ATTR_FOOD]: 86_400,
    [SysGameConfig.PLAYER_ATTR_QINHUANGPHYSICALSTRENGTH]: 140,
  });
  PlayerGroupsData.AutoCWRewardArr = ['3:10002:2400', '3:10004:800', '3:10005:640'];
  PlayerGroupsData.AutoQHRewardArr = ['3:10004:5200'];
  PlayerGroupsData.AutoQHExpectedRewardArr = ['3:10005:3100'];
  const entries = (...rows: [landId: number, params: string, minutesAgo: number, rewardStr: string][]) =>
    rows.map(([landId, params, minutesAgo, rewardStr]) => ({
      landId,
      params,
      changeTime: 1.8e9 - 60 * minutesAgo,
      rewardStr,
    }));
  PlayerGroupsData.AutoCWLog = entries(
    [109105, 'Foxes,Amberhold', 0, '3:10002:300,3:10004:100'],
    [109041, 'North,Stonebridge', 13, ''],
    [109105, 'North,Millbrook', 31, '3:10002:280,3:10005:160'],
    [109104, 'Foxes,Amberhold', 42, ''],
    [109105, 'Foxes,Amberhold', 55, '3:10002:300'],
  );
  PlayerGroupsData.AutoQHLog = entries(
    [109106, 'Hawks,120,88', 4, '3:10004:1800'],
    [109107, 'Hawks,131,90', 26, ''],
    [109106, 'Hawks,118,93', 41, '3:10005:950'],
  );
}

/** A battle between the player's legion and another one. Players of both have used skills. */
function battle(side: Side.ATTACK | Side.DEFENCE): CityWarData {
  cities();
  const own = LegionData.inst.m_nID;
  const [attackers, defenders] = side === Side.ATTACK ? [own, STORMWATCH] : [STORMWATCH, own];
  const data = Object.assign(war(CITY, attackers, defenders), { myType: side });
  Object.assign(CityData.inst.getCityInfo(CITY)!, {
    m_nState: CityState.FOUGHT_FOR,
    m_nWarType: 1,
    m_strAtkName: String(attackers),
    m_nLegionID: defenders,
  });
  const tech = { pubUseInfo: {}, prop: 'atk_2000_0', strMap: { fatigueData: '301:2' } };
  data.cityTech = {
    [attackers]: { ...tech, selfName: { 7: 'Anna' }, selfUseInfo: { 7: '302' } },
    [defenders]: { ...tech, selfName: { 8: 'Clara', 9: 'Sif' }, selfUseInfo: { 8: '302', 9: '301' } },
  };
  for (const group of data.groupDataArr) group.prop.atk = data.getCityTechProp(group.legionId, 'atk');
  data.batEndTime = TimeUtil.curStimeStamp + 250;
  return data;
}

export const panels: PanelSamples = {
  'FORCE_MAIN.cities': () => {
    automatic();
    return { tab: 2 };
  },
  'FORCE_MAIN.map': () => {
    automatic();
    return { tab: 3 };
  },
  FORCE_AUTO_CITY: () => {
    automatic();
    return { groupsArr: PlayerGroupsData.inst.getAutoGroupsArr(AutoState.CITY) };
  },
  FORCE_AUTO_RMap: () => {
    automatic();
    PlayerGroupsData.AutoQHRewardArr = [];
    return { groupsArr: PlayerGroupsData.inst.getRMapGroupsArray() };
  },
  FORCE_AUTO_SEND: () => {
    automatic();
    return { groupsArr: PlayerGroupsData.inst.getGroupsArray().filter(({ nUID }) => nUID === 1) };
  },
  FORCE_AUTO_LOG: () => {
    automatic();
    return { type: AutoState.CITY };
  },
  FORCE_AUTO_CHOOSE_LEGION: cities,
  COMMON_CONVERGE: () => {
    cities();
    return { tab: 0 };
  },
  CITY_WAR_DLG: () => ({ cityData: battle(Side.ATTACK) }),
  'CITY_WAR_DLG.defence': () => ({ cityData: battle(Side.DEFENCE) }),
  'CITY_WAR_DLG.crusade': () => {
    cities();
    const city = CityData.inst.getCityInfo(OLD_HARBOUR)!;
    const start = 3600 * Math.floor(CharData.time / 3600);
    Object.assign(city, { m_nState: CityState.FOUGHT_FOR, m_strAtkName: String(LegionData.inst.m_nID) });
    city.m_mapTFInfo = new Map([[start, LegionData.inst.m_nID]]);
    return { cityData: war(OLD_HARBOUR) };
  },
  /** A city that only its guards defend, and that nobody attacks. */
  'CITY_WAR_DLG.quiet': () => {
    cities();
    const data = war();
    Object.assign(CityData.inst.getCityInfo(CITY)!, { m_nState: CityState.PEACE, m_nLegionID: 0 });
    const looks = ['1007:1007:101', '1207:1207:102', '1210:1210:103', '1302:1302:105'];
    const names = ['Shield Line', 'Long Spears', 'Longbows', 'Light Horse'];
    data.groupDataArr = Array.from({ length: 7 }, (_, i) => {
      const [line, grid, kind] = [i % 3, 8 + Math.floor(i / 3), i % looks.length];
      return CityWarGroupData.of(`${i + 1},${looks[kind]},${names[kind]},5000,5000,${line},${grid},0,1,0,0,0,0,3000,0`);
    });
    Object.assign(data, { myType: 0, atkLeft: 0, defLeft: 0, defNpcLeft: 7 });
    for (const line of [...data.atkLines, ...data.defLines]) line.data = '0';
    return { cityData: data };
  },
  PHANTOM_SELECT: () => {
    groups();
    phantoms();
    return { groupUid: 1 };
  },
  FORCE_MAIN: groups,
  'FORCE_MAIN.first': () => ({}),
  COMMON_GROUP_DISPATCH: () => {
    groups();
    BagData.inst.updateItem(
      Object.assign(decode('ProtoItem.ItemInfo', new Uint8Array()), { itemId: REVIVAL, num: 60n }),
    );
    return { nType: HeroState.CITY_WAR, nFormationID: BattleType.COMBAT_TYPE_GCZ, strTypeParam: `${CITY},2` };
  },
};
