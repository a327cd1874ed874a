/*
 * Checks how troop updates and requests change the stored troops, the events, the red dots and the
 * panels. A few small tables and mocks of item counts, open functions, panels and the scene stand
 * in for the game. `update` sends a message through the codec into `CampLogic.recvUpDataSoldier`,
 * which stores it in `CampData.inst`; the tests then read that record, the caught requests in
 * `sent`, or the panels in `opened`. The mocks read the module variables below at the time of the
 * call, so a test sets up its case by changing these. `beforeEach` resets them, together with the
 * data singletons.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { SceneType } from '../../core/SceneType';
import { TemplateReader } from '../../core/TemplateReader';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import { ItemId } from '../../core/testing/ids';
import { startHeadless } from '../../engine/testing/headless';
import { CharData } from '../../player/CharData';
import { decode, encode, type Init } from '../../proto/codec';
import type { Messages } from '../../generated/proto/messages';
import { Proto } from '../../proto/Proto';
import { CampData } from './CampData';
import { CampLogic } from './CampLogic';
import { HeroData } from '../heroes/HeroData';

const { API } = Proto;
const SILVER = 10002;
const WHETSTONE = 20621;
/**
 * Number of items by id, read by the mock of `CharData.getResValue`. An id without an entry counts
 * as 0.
 */
const itemCounts: Record<number, number> = {};
/**
 * Ids of functions that the mock of `IsOpen` reports as locked. While this is empty, every
 * function is open.
 */
const closed = new Set<number>();
const shown = new Set<number>();
let opened: Record<string, unknown>[] = [];
let scene: number = SceneType.HOME;

beforeAll(() => {
  startHeadless();
  // Builds a table row as a plain array, so the order of the properties must be that of the `key`
  // list of `Army`. A property in `more` that exists here keeps its position and gets the new
  // value. A new property would land behind the last column.
  const army = (id: number, more: object) =>
    Object.values({
      id,
      name: `T${id}`,
      quality: 3,
      job: 1,
      country: 1,
      initStar: 2,
      patk: 205,
      pdef: 100,
      pmaxhp: 1000,
      pcrit: 50,
      phit: 50,
      isShow: 0,
      active: `3:${12000 + id}:5`,
      needSoul: 12000 + id,
      addition: 'all:0:40,country:1:15,job:2:20,id:1001:25',
      sk: 10101,
      ...more,
    });
  // Rows are arrays whose values belong to the names in `key` by position. In `ArmyStar`, `i` is
  // the star minus 1: row 6 (`i` = 5) costs `3:10002:100,3:20611:4` in `cost3`, has 4 slots and 1
  // in `upslotnum`. Up to row 5, the cost is silver alone.
  TemplateReader.useTables({
    Army: {
      key: [
        'id',
        'name',
        'quality',
        'job',
        'country',
        'initStar',
        'patk',
        'pdef',
        'pmaxhp',
        'pcrit',
        'phit',
        'isShow',
        'active',
        'needSoul',
        'addition',
        'sk',
      ],
      data: [
        army(101, {}),
        army(102, { isShow: 2 }),
        army(103, { isShow: 3, active: '6:7:3' }),
        army(104, { quality: 4 }),
        army(105, { isShow: 1, active: `3:${ItemId.STANDARD_OF_THE_LIGHT_HORSE}:5,6:7:3` }),
      ],
    },
    ArmyStar: {
      key: ['id', 'count', 'cost3', 'cost4', 'prop', 'slotnum', 'upslotnum'],
      data: Array.from({ length: 10 }, (_, i) => [
        i + 1,
        '5,10,20',
        ...[1, 2].map((n) => `3:${SILVER}:${100 * n}${i > 4 ? ',3:20611:4' : ''}`),
        `atk_300_${i},def_0_1`,
        Math.min(i + 1, 4),
        i > 4 ? i - 4 : '',
      ]),
    },
    ArmyWake: {
      key: ['id', 'cost'],
      data: [
        [602, '3:5:1'],
        [604, '3:5:3'],
      ],
    },
    ArmyAddition: {
      key: ['id', 'type', 'star', 'prop', 'cost'],
      data: [
        [11001, 1, 0, 'atk_0_5', '3:6:1'],
        [12101, 1, 1, 'atk_0_5', '3:7:1'],
        [14406, 2, 4, 'atk_100', '3:8:1'],
      ],
    },
    ArmyRefresh: {
      key: ['id', 'value1', 'exp'],
      data: [
        [1, '1:D:0,2:C:10,3:B:20,4:A:30,5:S:40,6:SS:50:60', 100],
        [2, '1:D:5,2:C:15,3:B:25,4:A:35,5:S:45,6:SS:55:65', 200],
      ],
    },
    TechProgress: { key: ['id', 'parent'], data: [[7, 70]] },
    Item: {
      key: ['id', 'name', 'type', 'funid', 'data'],
      data: [
        [20611, 'Stone', 2, 0, ''],
        [20521, 'Standard', 2, 0, '3'],
        [WHETSTONE, 'Whetstone', 2, 0, ''],
        [12104, 'Fragment', 12, 0, '104'],
        [12105, 'Fragment', 12, 2, '105'],
      ],
    },
    Hero: { key: ['id', 'name', 'sex', 'army2'], data: [[1001, 'Hero', 1, 0]] },
    GameConfig: {
      key: ['id', 'data'],
      data: [
        [105028, '5'],
        [105031, '2'],
        [105036, '5'],
      ],
    },
  });
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => itemCounts[Number(id)] ?? 0);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockImplementation((id) => !closed.has(Number(id)));
  // From here on, requests end up in `sent`. They must still count as sent, because `sendChange`
  // remembers a request only if `Requests.send` returns a true value.
  catchRequests();
  Object.assign(ManageBasis, {
    CharData,
    HeroData: HeroData.inst,
    ActivityLogic: null,
    SceneManage: {
      // A getter, because a plain property would keep the scene from the time of the setup when a
      // test changes `scene`.
      get CurrSceneID() {
        return scene;
      },
    },
    PanelManage: {
      IsPanelShow: (id: number) => shown.has(id),
      getPanelUIParam: () => ({}),
      // Looks up the variable `opened` at each call, so it also fills the new array that
      // `beforeEach` assigns.
      showPanel: (id: number, fields: object) => opened.push({ id, ...fields }),
    },
  });
  ManageBasis.classes.CampData = CampData;
});

beforeEach(() => {
  // Also drops waiting requests and the login listeners, so that an update in the next test is not
  // matched to a request of the previous one.
  CampLogic.clearData();
  CampData.inst.clearData();
  HeroData.clearData();
  for (const id of Object.keys(itemCounts)) delete itemCounts[Number(id)];
  for (const marks of [closed, shown]) marks.clear();
  // The refinement test writes locks under `army101`. Left in storage, they would change the red
  // dot in the cases that follow.
  for (const key of ['army101', 'armyskill101']) GameLocalStorage.setItem(key, '');
  CharData.m_aryBaseAttr = { [SILVER]: 1000, 20199: 60 };
  opened = [];
  // `sent` is an import and cannot be assigned, so it is emptied in place.
  sent.length = 0;
  scene = SceneType.HOME;
});

type Soldier = Init<Messages['ProtoBarracks.SoldierInfo']>;

/**
 * Encoding and decoding gives `CampLogic` a message in the form that the codec produces, not a
 * bare object literal. Without other fields, the troop type is 101 with the uid 5. Fields in
 * `more` belong to the whole reply, such as `showTime`.
 */
function update(soldier: Soldier, more: Init<Messages['ProtoBarracks.BarracksUpdateSoldierResp']> = {}): void {
  const name = 'ProtoBarracks.BarracksUpdateSoldierResp';
  CampLogic.recvUpDataSoldier(
    decode(name, encode(name, { soldierInfo: [{ soldierId: 101, soldierUid: 5, ...soldier }], ...more })),
  );
}

/** Gives the player a troop type, or updates it, and returns its record. */
function own(fields: Soldier = {}) {
  update(fields);
  // The fallback 101 must be the same as the default id in `update`, or this would look up another
  // troop type than the one just stored.
  return CampData.inst.getCamp(fields.soldierId ?? 101)!;
}

/**
 * Returns an array that grows with the names of the raised events, in their order. The listeners
 * are not removed, but each call has its own array, so events of later tests do not disturb the
 * result.
 */
function events(...types: string[]): string[] {
  const calls: string[] = [];
  for (const type of types) GameEventManager.on(type, calls, () => calls.push(type));
  return calls;
}

describe('red dots', () => {
  // These are the limits in the table row of troop type 101. The message calls the health value
  // `php`, the table `pmaxhp`.
  const full = { star: 3, patk: 205, pdef: 100, php: 1000, pcrit: 50, phit: 50 };
  // The limit lies between 20 and 21 whetstones. The last case has the same 21 whetstones as the
  // first, but 21 locks are set, and the red dot disappears.
  it.each<[string, Soldier, string, number, boolean]>([
    ['enough whetstones', { star: 3 }, '', 21, true],
    ['one whetstone too few for the red dot', { star: 3 }, '', 20, false],
    ['a star too low', { star: 2 }, '', 99, false],
    ['all values at their maximum', full, '', 99, false],
    ['more locks than whetstones', { star: 3 }, `${'1,'.repeat(21)}0`, 21, false],
  ])('refinement: %s', (_name, fields, locks, stones, marked) => {
    const troop = own(fields);
    itemCounts[WHETSTONE] = stones;
    if (locks) GameLocalStorage.setItem('army101', locks);
    expect(CampData.inst.getTapbool(2, troop)).toBe(marked);
  });

  // The item is the one that the next step costs. Without any step, that is row 11001, which costs
  // one of item 6. After 12006, the last step of its row, it is 12101, which costs one of item 7.
  // No row costs item 9.
  it.each<[string, Soldier['armyStunt'], number, boolean]>([
    ['the first site of a root', [], 6, true],
    ['a site that cannot be paid', [], 9, false],
    ['the next row', [{ type: 2, site: 12006 }], 7, true],
    ['the last site of all', [{ type: 4, site: 14405 }], 8, false],
  ])('support: %s', (_name, armyStunt, item, marked) => {
    itemCounts[item] = 1;
    expect(CampData.inst.getTapbool(3, own({ star: 5, armyStunt }))).toBe(marked);
    // Locking the function must hide the red dot even in the cases where the step can be paid.
    closed.add(FunctionManageIdx.HOME_CAMP_SUP);
    expect(CampData.inst.getTapbool(3, own({ star: 5, armyStunt }))).toBe(false);
  });

  // An awakening id here is the star times 100 plus the step. After 603, step 604 costs 3 of item
  // 5, so 2 are too few. After the ninth step, the cost is that of the next star: fragments,
  // stones and silver. Star 10 has no next row in `ArmyStar`, so no amount of items helps.
  it.each<[string, Soldier, Record<number, number>, boolean]>([
    ['the second step can be paid, no step is done yet', { star: 6 }, { 5: 1 }, true],
    ['a later step costs more', { star: 6, wakenId: 603 }, { 5: 2 }, false],
    [
      'the next star can be paid after the ninth step',
      { star: 6, wakenId: 609 },
      { 12101: 10, 20611: 4, [SILVER]: 100 },
      true,
    ],
    [
      'one stone is missing for the next star',
      { star: 6, wakenId: 609 },
      { 12101: 10, 20611: 3, [SILVER]: 100 },
      false,
    ],
    [
      'the highest star is reached',
      { star: 10, wakenId: 1009 },
      { 5: 99, 12101: 99, 20611: 99, [SILVER]: 9999 },
      false,
    ],
  ])('red dot for awakening: %s', (_name, fields, items, marked) => {
    Object.assign(itemCounts, items);
    expect(CampData.inst.getRedJXforStar(own(fields))).toBe(marked);
  });
});

describe('lists', () => {
  const visible = () => CampData.inst.getCampByType(0, 0).map((troop) => troop.id);

  it('show troop types by VIP level, by their heroes, and whenever they can be activated', () => {
    // 105 has `isShow` 1 and is visible from the start. 102 (2) needs the VIP level set below, and
    // 103 (3) must be in `campIDary`. 101 and 104 have 0 and stay hidden.
    expect(visible()).toEqual([105]);
    CharData.m_aryBaseAttr[20197] = 5;
    CampData.inst.campIDary.push(103);
    expect(visible()).toEqual([102, 103, 105]);
    // Five fragments are the price in `active` of troop type 101. It becomes visible although its
    // `isShow` is 0, and moves to the list of those that can be activated. The unknown id 999
    // gives false, not an error.
    itemCounts[12101] = 5;
    expect([
      CampData.inst.getCampByType(0, 2).map((troop) => troop.id),
      CampData.inst.getIsShowCamp(101),
      CampData.inst.getIsShowCamp(999),
    ]).toEqual([[101], true, false]);
  });

  it('name the troop types that can use the items of a gift', () => {
    own({ star: 6, power: 10 });
    own({ soldierId: 104, soldierUid: 6, star: 3, power: 50 });
    own({ soldierId: 102, soldierUid: 7, star: 3, power: 90 });
    const helped = (kind: number, ...ids: number[]) =>
      CampData.inst
        .getArmyAry(
          ids.map((id) => [3, id, 1]),
          kind,
        )
        .map((troop) => troop.id);
    // The result can name a troop type twice, as it does with 101, although the repeated 20611
    // adds nothing. 105 is absent despite its fragment 12105, because the player does not have it.
    expect(helped(5, 20611, 20611, 20521, 12104, 12105)).toEqual([101, 102, 101, 104]);
    expect(helped(7, WHETSTONE)).toEqual([102, 104]);
    closed.add(FunctionManageIdx.HOME_CAMP_UPSTAR);
    expect(helped(5, 20611)).toEqual([]);
  });

  it('reads grades, matches and stars from the tables', () => {
    const row = own().armyData;
    // A grade reaches from its own percentage to that of the next one: `2:C:10` and `3:B:20` give
    // 10 to 20. The highest grade has no next one and carries its own end, as in `6:SS:55:65`. The
    // first number is the limit of the attribute in the troop's row.
    expect([CampData.inst.getRef(row, 0, 1, 2), CampData.inst.getRef(row, 9, 5, 4)]).toEqual([
      [1000, 10, 20],
      [50, 55, 65],
    ]);
    // 40 for all heroes, 15 for country 1 and 25 for hero 1001 make 80. The 20 for job 2 do not
    // count, because the hero has job 1.
    expect(CampData.inst.getPipei(row, { id: 1001, job: 1, country: 1 })).toBe(80);
    // `atk_300_1` in row 2 gives the share 300 as `atkper` and the flat value 1 as `atk`. Star 11
    // has no row, which gives 0 instead of an object.
    expect([CampData.inst.getPropByStar(2), CampData.inst.getPropByStar(11)]).toEqual([
      expect.objectContaining({ atk: 1, atkper: 300, def: 1, maxhp: 0 }),
      0,
    ]);
  });
});

describe('requests and updates', () => {
  it('send the values that may change and the skills that must not', () => {
    const on = true;
    const off = false;
    CampLogic.sendBarrackRefinementSoldier({ id: 101 }, [on, off, off, on, off], [off, on, off, off]);
    CampLogic.sendBarrackRefinementSoldier({ id: 101 }, [on, on, on, on, on], [off, off, off, off]);
    // The two lists have opposite meanings: `unlocks` holds the values that are free, from 0, and
    // `skillIndex` the slots that are locked, from 1. With all values locked, `unlocks` is empty.
    expect(sent.map(([, body]) => body)).toEqual([
      { soldierId: 101, unlocks: [1, 2, 4], skillIndex: [2] },
      { soldierId: 101, unlocks: [], skillIndex: [] },
    ]);
    expect(CampData.inst.cantRfresh).toBe(true);
    // The level and experience are taken over because this update answers a waiting refinement. It
    // settles the older of the two requests, and that already allows refining again.
    update({}, { armyRefELv: 3, armyRefExp: 40 });
    expect(CampData.inst).toMatchObject({ cantRfresh: false, RefreshLv: 3, RefreshExp: 40 });
  });

  it('treat a new troop type without a request as an activation, and a change of an own one as a plain update', () => {
    const calls = events(GameEventType.CAMP_ACTIVE, GameEventType.CAMP_UPDATA);
    update({});
    update({});
    // The event for the activation comes before the general one, so a listener of `CAMP_ACTIVE`
    // runs first.
    expect(calls).toEqual([GameEventType.CAMP_ACTIVE, GameEventType.CAMP_UPDATA, GameEventType.CAMP_UPDATA]);
  });

  it('match an update to its request by the troop type', () => {
    own();
    own({ soldierId: 102, soldierUid: 6 });
    const calls = events(GameEventType.CAMP_SOLDIER_LEVEL);
    CampLogic.sendBarracksUpgrade(102, 1);
    // This update is for 101, but the waiting request is for 102. It must neither raise the level
    // event nor use up the request, so `typeNum` stays at 3, the number of a level change.
    update({ ithero: 9 });
    expect([calls.length, CampLogic.typeNum]).toEqual([0, 3]);
    update({ soldierId: 102, soldierUid: 6, lv: 2 });
    expect([calls.length, CampLogic.typeNum]).toEqual([1, 0]);
  });

  it('show the result also if the update arrives only after a reconnection', () => {
    own();
    const calls = events(GameEventType.CAMP_SOLDIER_LEVEL);
    // Registers the handler for `REQUEST_FAILED`. Without it, the failures raised below would have
    // no effect on the waiting requests.
    CampLogic.receiveLogin();
    const loseAnswer = () => {
      CampLogic.sendBarracksUpgrade(101, 1);
      // `requestFailed` finds the request by identity, so the event must carry the very object
      // that `sendChange` passed as `context`. A copy with equal fields would not match.
      const context = vi.mocked(Requests.send).mock.lastCall![2]?.context;
      GameEventManager.event(GameEventType.REQUEST_FAILED, [API.ProtoBarracks_BarracksUpgradeSoldierReq, -1, context]);
    };
    loseAnswer();
    update({ lv: 2 });
    expect(calls.length).toBe(1);
    loseAnswer();
    // Makes the list count as a later one. For the first list, `recvSoldierInfo` would also call
    // `updateBuildLock` of `BuildData`.
    CampData.inst.firstRefresh = true;
    const all = 'ProtoBarracks.BarracksGetSoldierInfoResp';
    CampLogic.recvSoldierInfo(decode(all, encode(all, { soldierInfos: [{ soldierId: 101, soldierUid: 5, lv: 2 }] })));
    // The full list has dropped the lost request, so this update counts as a change without a
    // request and raises no second level event.
    update({ lv: 2, ithero: 9 });
    expect(calls.length, 'it never arrived').toBe(1);
  });

  // The last digit is the step. 309 ends in 9, the last step, which completes a star: the reply
  // event and the star event make 2. 305 raises the reply event alone.
  it.each([
    [309, 2],
    [305, 1],
  ])('awakening step %i raises %i events', (wakenId, count) => {
    // The request below names the troop type by its uid 5, which `ArmyUidToId` can resolve only
    // after the troop type is stored.
    own();
    const calls = events(GameEventType.CAMP_SOLDIER_STAR);
    GameEventManager.onMsg(API.ProtoBarracks_BarracksWakenBeforeStageReq, calls, () => calls.push('reply'));
    CampLogic.sendWakenBeforeStage(0, 5);
    update({ wakenId });
    expect(calls.length).toBe(count);
  });

  it('show new troops, but not in a battle, in the tavern or over an earlier card', () => {
    update({}, { showTime: true });
    // With `type`, the troops are duplicates: the card opens without `armyData`, and star 9 is not
    // stored. The record keeps star 2, the `initStar` of the table.
    update({ star: 9 }, { showTime: true, type: true });
    expect(opened).toEqual([
      { id: PanelManageIdx.COMMON_HERO_SHOW, armyID: 101, armyData: expect.objectContaining({ soldierId: 101 }) },
      { id: PanelManageIdx.COMMON_HERO_SHOW, armyID: 101 },
    ]);
    expect([CampData.inst.getCamp(101)!.star, CampLogic.getCampMap[101]]).toEqual([2, false]);
    for (const panel of [PanelManageIdx.PUB_DLG, PanelManageIdx.COMMON_HERO_SHOW]) {
      // Leaves one panel open at a time, so that each of the two must suppress the card by itself.
      // The same goes for the battle, which is tested with no panel open.
      shown.clear();
      shown.add(panel);
      update({}, { showTime: true });
    }
    shown.clear();
    scene = SceneType.BATTLE;
    update({}, { showTime: true });
    expect(opened.length).toBe(2);
  });
});
