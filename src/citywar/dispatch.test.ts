/*
 * Checks how groups are ordered, revived and sent to war for a city, with no server or real
 * window. Before each test, small tables, a city lookup with fixed answers and a panel stub that
 * collects message boxes are put in place. The tests then run `onSortGroup` on real group objects,
 * compare what `revivalPlan` picks for different stocks of items, and follow `sendToWar` from its
 * question to the dispatch.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { BattleType } from '../core/BattleType';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import type { MessageBoxData } from '../ui/widgets/MessageBoxData';
import { CityData } from '../worldmap/CityData';
import { CityWarLogic } from './CityWarLogic';
import { onSortGroup } from './dispatchRules';
import { HeroCityWarState as Second, HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { revivalLimit, revivalPlan } from './revivals';
import { sendToWar } from './sendToWar';
import { partOf } from '../core/testing/partOf';

const HERE = 4;
const AT_WAR = 5;
/**
 * The stubbed lookup returns null for this city, so `weightInWar` falls back to state 0 and the
 * group counts as waiting elsewhere.
 */
const UNKNOWN_CITY = 9;
const PRICES = '10,20,40';
const ATTACK = 1;
const DEFEND = 2;
const boxes: MessageBoxData[] = [];

/**
 * `place` reads "city,revivals,side". The uid doubles as creation time, so a smaller uid means an
 * older group. As `nMaxRebirthValue` is 1, a fallen group with 0 revivals can be revived and one
 * with 1 cannot; hence group 5 precedes groups 3 and 4 in the sorting test.
 */
function group(nUID: number, nState: HeroState, nStateSecond: HeroCityWarState, place = '', heroes = 1) {
  return Object.assign(new PlayerGroupsItemData(), {
    nUID,
    nState,
    nStateSecond,
    strStateParam: place,
    nCreateTime: nUID,
    aryValidHeroID: Array.from({ length: heroes }, (_, i) => i + 1),
    curCityID: HERE,
    nMaxRebirthValue: 1,
  });
}

beforeEach(() => {
  boxes.length = 0;
  TemplateReader.useTables({
    GameConfig: { key: ['id', 'data'], data: [[930026, '5']] },
    City: { key: ['id', 'cityLvMin'], data: [[HERE, 3]] },
    Formation: {
      key: ['id', 'allowRebirth'],
      data: [
        [BattleType.COMBAT_TYPE_GCZ, 1],
        [BattleType.COMBAT_TYPE_LS, 0],
      ],
    },
    Vip: {
      key: ['id', 'rebirthCount'],
      data: [
        [0, 1],
        [1, 2],
      ],
    },
  });
  CharData.m_aryBaseAttr = { 20199: 10 };
  Object.assign(ManageBasis, {
    PanelManage: { getPanelUIParam: () => ({}), showPanel: (_id: number, box: MessageBoxData) => boxes.push(box) },
  });
  // State 3 reaches `CityState.FOUGHT_FOR` and 2 does not: group 6 waits elsewhere (weight 2),
  // while group 10 fights elsewhere (weight 7).
  vi.spyOn(CityData.inst, 'getCityInfo').mockImplementation((id) =>
    id === UNKNOWN_CITY ? null : partOf({ m_nState: id === AT_WAR ? 3 : 2, m_cityLevel: 16, isFire: () => false }),
  );
});

it('lists the groups that are most useful for the city first, and older groups before younger ones', () => {
  const { NORMAL, CITY_WAR, RMAP, CAMP, DYNASTY, CITY_AUTO } = HeroState;
  const inOrder = [
    group(2, NORMAL, Second.NORMAL),
    group(9, NORMAL, Second.NORMAL),
    group(8, CAMP, Second.NORMAL),
    group(6, CITY_WAR, Second.NORMAL, '7,0,1'),
    group(7, CITY_WAR, Second.NORMAL, `${UNKNOWN_CITY},0,1`),
    group(1, NORMAL, Second.RMAP),
    group(5, CITY_WAR, Second.DEAD, `${HERE},0,1`),
    group(3, CITY_WAR, Second.NORMAL, `${HERE},0,1`),
    group(4, CITY_WAR, Second.DEAD, `${HERE},1,1`),
    group(10, CITY_WAR, Second.COMBAT, `${AT_WAR},0,1`),
    group(11, RMAP, Second.RMAP_Hunting),
    group(12, DYNASTY, Second.NORMAL),
    group(13, CITY_AUTO, Second.NORMAL),
  ];
  const uids = (groups: PlayerGroupsItemData[]) => groups.map(({ nUID }) => nUID);
  // Reversed input makes ties count too: group 2 must move back before group 9 by age alone. The
  // copy is needed because `reverse` and `sort` change their array.
  expect(uids([...inOrder].reverse().sort(onSortGroup))).toEqual(uids(inOrder));
});

it('revives as many groups as the items pay for, without those that cost too much or were revived too often', () => {
  const fallen = [
    group(1, HeroState.CITY_WAR, Second.DEAD, `${HERE},1,1`, 5),
    group(2, HeroState.CITY_WAR, Second.DEAD, `${HERE},0,1`, 2),
    group(3, HeroState.CITY_WAR, Second.DEAD, `${HERE},2,1`, 1),
    group(4, HeroState.CITY_WAR, Second.DEAD, `${HERE},0,1`, 3),
  ];
  const plan = (held: number, most: number) => {
    const { groups, total } = revivalPlan(fallen, held, most, PRICES);
    return [...groups.map(({ nUID }) => nUID), `${total}`];
  };
  // The price per hero rises with earlier revivals: group 1 costs 5 × 20 = 100, group 2 costs 2 ×
  // 10 = 20 and group 4 costs 3 × 10 = 30. With 50 items, group 1 is passed over and 20 + 30 fits;
  // with 130, 10 remain after groups 1 and 2, too few for group 4. Group 3 has already used its 2
  // revivals.
  expect([plan(50, 2), plan(130, 2), plan(999, 0)]).toEqual([[2, 4, '50'], [1, 2, '120'], ['0']]);
  expect([BattleType.COMBAT_TYPE_GCZ, BattleType.COMBAT_TYPE_LS].map(revivalLimit)).toEqual([
    { most: 1, canGrow: true },
    { most: 0, canGrow: false },
  ]);
});

it('asks before an attack would cost the city a level, and sends no group without a yes', () => {
  const send = vi.spyOn(CityWarLogic, 'dispatchGroup').mockImplementation(() => {});
  const sent = vi.fn();
  const own = group(6, HeroState.NORMAL, Second.NORMAL);
  sendToWar(own, HERE, ATTACK, sent);
  expect([boxes.map(({ popupID }) => popupID), send.mock.calls, sent.mock.calls]).toEqual([
    [MessageBoxID.CITY_DEMOTION],
    [],
    [],
  ]);
  // Stands for the player's yes. Only now may the attack go out; the defence after it must add no
  // second box.
  boxes[0].okHandler?.run();
  sendToWar(own, HERE, DEFEND, sent);
  expect([boxes.length, send.mock.calls, sent.mock.calls.length]).toEqual([
    1,
    [
      [ATTACK, '', 6, false],
      [DEFEND, '', 6, false],
    ],
    2,
  ]);
});
