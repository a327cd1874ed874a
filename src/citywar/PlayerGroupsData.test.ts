/*
 * Feeds server messages into the one shared `PlayerGroupsData` instance and checks what its
 * queries report. `wire` builds the message of one group, which reaches the store through `put`
 * or, inside a whole list, through `setAllGroups`. The instance, the static rewards and the
 * tutorial switch outlive a test, so the setup before each test resets them and rebuilds the
 * stubs. A test then changes the stubbed state (`open`, `kills`, `truce`) to isolate one
 * condition.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { ItemId } from '../core/testing/ids';
import { HeroData } from '../hero/heroes/HeroData';
import { HeroDataClass } from '../hero/heroes/HeroDataClass';
import { CharData } from '../player/CharData';
import { AutoState } from './AutoState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';
import { DynastyLogic } from '../court/DynastyLogic';
import { WorldMapData } from '../worldmap/WorldMapData';

// `haveGJCity` looks up `WorldMapData` in this registry when it runs, so the class must be
// registered before a test calls `checkGuide` for the city war.
Object.assign(ManageBasis.classes, { DynastyLogic, WorldMapData });

const open = new Set<number>();
/**
 * Without a `groupSet` in `more`, the group takes part in no automatic dispatch.
 */
const wire = (uid: number, heroStr: string, more: object = {}) => ({
  uid,
  heroStr,
  name: '',
  state: 0,
  secstate: 0,
  param: '',
  battleUid: 0,
  hpStr: '',
  createts: 0,
  changeTime: 0,
  back: 0,
  showPhantomBodyInfo: '',
  hpRateStr: '10000',
  ...more,
});
/**
 * Can be kept for all tests, because `clearData` replaces the map of groups but not the instance.
 */
const { inst } = PlayerGroupsData;
/**
 * Every window counts as open, so `startLesson` sends its event at once instead of waiting for the
 * troop window. Index 1 means that the journal shows the field map page.
 */
const panels = {
  IsPanelShow: () => true,
  getPanelById: () => ({ m_comBase: { findController: () => ({ selectedIndex: 1 }) } }),
};
let kills: boolean;
let truce: number;

beforeEach(() => {
  TemplateReader.useTables({
    GameConfig: {
      key: ['id', 'data'],
      data: [
        [105052, '1001:101'],
        [1007006, '60'],
      ],
    },
    Guide_A: {
      key: ['id', 'next', 'action', 'step'],
      data: [
        [2001, 2002, '', 1],
        [2002, -1, '', 77],
        [2101, 2102, '', 5],
        [2102, 2101, '', 6],
        [4301, 9999, '', 8],
      ],
    },
  });
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockImplementation((id) => open.has(Number(id)));
  Object.assign(ManageBasis, {
    CharData,
    PanelManage: panels,
    TaskLogic: { getCityOrBattleFiled: () => kills },
    CityData: { getTruceState: () => truce, getCityInfo: () => null },
    FourServerWarLogic: { inst: { getTruceState: () => 1 } },
  });
  kills = true;
  truce = 1;
  open.clear();
  CharData.m_aryBaseAttr = { 10003: 1e6, 20199: 35 };
  CharData.m_guideDone = [];
  // Uids are 101 to 103 for the ids 1 to 3: messages name heroes by uid, while `aryValidHeroID`
  // holds ids.
  for (const id of [1, 2, 3])
    HeroData.getHero()[id] = Object.assign(new HeroDataClass(), { id, uid: 100 + id, strength: id });
  // Must follow the stubs: `clearData` marks the journals as unread, and that setter asks
  // `PanelManage` for the open page.
  PlayerGroupsData.clearData();
  SysGameConfig.GUIDE_GROUP_FAKE_DATA = 0;
});

test('reads the heroes, wounds and place of a group; state 6 means that it is at home again', () => {
  const group = inst.put(
    wire(7, '101,102,-1,0,103,-1', { state: 6, hpStr: '102,2500', param: '4,1,2', showPhantomBodyInfo: '5,6,7' }),
  );
  expect(group.aryValidHeroID).toEqual([1, 2, 3]);
  expect([group.nState, inst.getHeroState(2)]).toEqual([HeroState.NORMAL, HeroState.NORMAL]);
  // Hero 102 has 2500, which reads as 25 percent; hero 101 is missing from `hpStr` and counts as
  // unhurt.
  expect([101, 102].map((uid) => group.getHeroHp(uid))).toEqual([100, 25]);
  expect([group.RMapHeroUIDS, group.getDefenseCityId(), group.phantomHeroUID, group.phantomShowArmyID]).toEqual([
    '101,102,-1,0,103,-1,0',
    0,
    0,
    101,
  ]);
  // The same `param` now yields city 4, because the state is `CITY_WAR`; with state 6 it gave 0.
  inst.put(wire(7, '101', { state: HeroState.CITY_WAR, param: '4,1,2' }));
  expect(inst.getDefenseCityIdMap()).toEqual(new Set([4]));
});

test('finds the oldest group with a hero; the tutorial hides the groups or shows a made-up one', () => {
  inst.put(wire(9, '101,-1'));
  inst.put(wire(3, '101,-1'));
  expect(inst.getGroups(1)?.nUID).toBe(3);
  SysGameConfig.GUIDE_GROUP_FAKE_DATA = 2;
  expect(inst.getGroupsByUID(3)).toBeNull();
  expect(inst.getGroupsArray()[0].aryValidHeroID).toEqual([3, 2, 1]);
  // The automatic dispatch lists ignore the tutorial switch, so both real groups are still found.
  expect(inst.getAutoGroupsArr(AutoState.NORMAL)).toHaveLength(2);
});

test('counts every open slot for cities, but on the field map only slots without a gap before them', () => {
  vi.spyOn(CharData, 'checkComRwdSign').mockImplementation((key) => key === 'autoGroupUnLock_1');
  open.add(100711).add(100722);
  // For cities, one slot opened by level and one bought slot make 2. For the field map, counting
  // stops at the first closed slot, so an open one behind it adds nothing.
  expect([AutoState.CITY, AutoState.RMAP].map((state) => inst.getAutoMaxNum(state))).toEqual([2, 0]);
});

test('a second list keeps the group objects, the time of the last claim and the read state of the journal', () => {
  const reply = (playerGroups: object) =>
    ({
      playerGroups,
      rewards: `3:${ItemId.SILVER}:5`,
      qHRewardStr: '',
      qHExpectedRewardStr: '',
      cityAwardNum: 1,
      qhAwardNum: 0,
      autoGroupCityLog: [],
      autoGroupQHLog: [],
    }) as never;
  inst.setAllGroups(reply({ 3: wire(3, '101'), 4: wire(4, '102') }));
  const first = inst.getGroupsByUID(3);
  PlayerGroupsData.AutoCWRewardTime = CharData.time;
  PlayerGroupsData.IsShowCAutoLog = false;
  inst.setAllGroups(reply({ 3: wire(3, '103') }));
  // `setAllGroups` hands the previous object of group 3 to `put`, which refills it; group 4 is
  // absent from the second list and disappears.
  expect([inst.getGroupsByUID(3) === first, first?.aryValidHeroID, inst.getGroupsByUID(4)]).toEqual([true, [3], null]);
  expect([inst.AutoCWRewardRedP, PlayerGroupsData.IsShowCAutoLog]).toEqual([false, false]);
  // Moves the claim 61 seconds back, past the pause during which the red dot stays hidden.
  PlayerGroupsData.AutoCWRewardTime -= 61;
  expect(inst.AutoCWRewardRedP).toBe(true);
});

test('an open journal page has no unread entries', () => {
  PlayerGroupsData.IsShowCAutoLog = PlayerGroupsData.IsShowRAutoLog = true;
  expect([PlayerGroupsData.IsShowCAutoLog, PlayerGroupsData.IsShowRAutoLog]).toEqual([true, false]);
});

test('reports idle troops for the automatic city war only if a group is idle, no truce is active and the war can be won', () => {
  open.add(FunctionManageIdx.TROOPS_AUTO_CW);
  // There is no group yet, and three heroes are too few to form one.
  expect(inst.AutoCWIdle).toBe(false);
  inst.put(wire(3, '101'));
  expect(inst.AutoCWIdle).toBe(true);
  truce = 0;
  expect(inst.AutoCWIdle).toBe(false);
  truce = 1;
  kills = false;
  expect(inst.AutoCWIdle).toBe(false);
  kills = true;
  // Truce and kills are favourable again, so only the running dispatch can turn the result to
  // false.
  inst.put(wire(3, '101', { groupSet: { autoState: AutoState.CITY, num: 1, maxnum: 1 } }));
  expect(inst.AutoCWIdle).toBe(false);
});

test.each<[string, number, string[], boolean]>([
  ['up to level 35', 35, [], true],
  ['not above level 35', 36, [], false],
  ['not if its last step is done', 20, ['77'], false],
  ['even if another tutorial step is done', 20, ['1'], true],
])('the tutorial lesson on the automatic city war starts %s', (_when, level, done, starts) => {
  const opened = vi.spyOn(GameEventManager, 'event');
  open.add(FunctionManageIdx.TROOPS_AUTO_CW);
  CharData.m_aryBaseAttr[20199] = level;
  CharData.m_guideDone = done;
  // The lesson counts as done by its last step, 77; step 1 in the list of done steps does not
  // prevent it.
  expect(PlayerGroupsData.checkGuide(FunctionManageIdx.TROOPS_AUTO_CW)).toBe(starts);
  // Step 4301 begins the lesson for a player who has no groups and whose legion holds no city.
  expect(opened.mock.calls.filter(([type]) => type === GameEventType.GUIDE_OPEN)).toEqual(
    starts ? [[GameEventType.GUIDE_OPEN, 4301]] : [],
  );
  // Drops the recorded calls, so that the next row of the table counts only its own events.
  opened.mockRestore();
});

test('a tutorial lesson without an end has no last step', () => {
  // 2001 leads to 2002, whose `next` of -1 ends the lesson at step 77. 2101 and 2102 point to each
  // other, and 4301 points to a row that does not exist, so both give 0.
  expect([2001, 2101, 4301].map((id) => PlayerGroupsData.getEndStep(id))).toEqual([77, 0, 0]);
});
