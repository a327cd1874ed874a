/*
 * Checks the questions that other parts of the game ask about activities: which are listed, what
 * is left to buy, which shop or event offers an item or hero, and where a red dot is due. `add`
 * puts an activity straight into the store of `ActivityLogic`, small tables stand in for the
 * game's templates, and the queries are then called directly. Server time, owned items and
 * unlocked functions come from the variables `now` and `stock` and a fixed rule, so a test changes
 * a variable and asks again. Because the store, the player's data and the time are shared, they
 * are reset before each test.
 */
import { seenLineups, getGettingStrongerShowRed1, getGettingStrongerShowRed2 } from './gettingStronger';
import { setExchangeRecord } from './exchangeReminders';
import { getGQID, isNewTPCW, isAllChalengeByGodWill } from './ladders';
import {
  getActRedByDefineId,
  getActAniByDefineId,
  isOpenLimitedTimeGift,
  isShowRedDot_LimitedTimeGift,
} from './activityDots';
import { getLeftTimesAct } from './runningActivities';
import { getActionBuyItem, updateActionBuyState } from './offersLeft';
import { findResourceGift, findRewardItem, getRightID, getTabInfo, isThreeDayTargetHaveShop } from './shops';
import { getPayFirstHeroTab } from './firstRecharge';
import {
  getActivityGodRecruitArmyIDs,
  getActivityGodRecruitHeroID,
  getActivityGodRecruitHeroIDs,
  getActivityRecruitHeroID,
  getActivityRecruitID,
  getActivityTimelimitRecruitArmyID,
} from './featured';
import { getActMaxNum } from './dayGrids';
import { getDoubleAry, isShowTreeRed } from './dayShops';
import { getFortunueFive } from './festivals';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { ACTIVITY_TAB as TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType as TYPE } from '../core/ActivityDefineType';
import { DAY } from '../core/day';
import { FunctionManage } from '../core/FunctionManage';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx as PANEL } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { connection } from '../core/testing/sentRequests';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { HeroId } from '../core/testing/ids';
import { startHeadless, type World } from '../engine/testing/headless';
import { getActivityTime } from '../mainui/getActivityTime';
import { CharData } from '../player/CharData';
import { ActivityInfo } from './ActivityInfo';
import { ActivityItemInfo } from './ActivityItemInfo';
import { ActivityLogic } from './ActivityLogic';
import { ActivityShowType } from './ActivityShowType';
import './register';

/**
 * A whole number of days, so that adding hours to it gives a time of day.
 */
const NOW = 100 * DAY;
/**
 * The three states of a row as they are used in `rows`: not reached or not bought yet, ready to
 * collect, and done.
 */
const OPEN = 0;
const CLAIMABLE = 1;
const CLAIMED = 2;
const { inst } = ActivityLogic;

let world: World;
/**
 * Server time in seconds. Raising it does not run any timers; `world.advance` does that
 * separately.
 */
let now = NOW;
/**
 * This list is not emptied before each test, so a test that reads it has to clear it first.
 */
const requestedIds: number[] = [];
/**
 * Owned amounts by item id. An item without an entry counts as 0.
 */
const stock: Record<number, number> = {};

type Define = Partial<ActivityInfo['temActivityDefine']>;

/**
 * `rows` replaces `mapItem` and maps the id of a row to its status. `define` and `plan` need only
 * the values in which an activity differs from the defaults in `add`.
 */
interface Setup extends Omit<Partial<ActivityInfo>, 'mapItem'> {
  define?: Define;
  plan?: Partial<ActivityInfo['temActivityPlan']>;
  rows?: Record<number, number>;
}

/** Adds a running activity to the store. */
function add(activityId: number, { define, plan, rows = {}, ...fields }: Setup = {}): ActivityInfo {
  // Later sources win. `fields` can thus override the defaults, by which an activity started at
  // `NOW`, was announced a day earlier and has the end time -1, but it cannot replace the two
  // templates or the rows built below. The id and type 900 differ from those that the tests give
  // to special activities.
  const activity = Object.assign(
    new ActivityInfo(),
    { activityId, status: 1, startTime: NOW, endTime: -1, showTime: NOW - DAY },
    fields,
    {
      temActivityPlan: { id: 1, name: '', level1: '', ...plan },
      temActivityDefine: {
        id: 900,
        type: 900,
        name: '',
        icon: '',
        panelid: 0,
        single: 0,
        icon_out: 0,
        iconsort_left: '',
        template: 'Rows',
        ...define,
      },
      mapItem: new Map(
        Object.entries(rows).map(([id, status]) => [Number(id), Object.assign(new ActivityItemInfo(), { status })]),
      ),
    },
  );
  // An activity with the same id is replaced, which lets a test call `add(1, …)` repeatedly to try
  // several setups.
  inst.m_mapAcivity.set(activityId, activity);
  return activity;
}

const table = (key: string[], ...data: unknown[][]) => ({ key, data });

beforeAll(() => {
  world = startHeadless();
  ManageBasis.CharData = CharData;
  ManageBasis.GameSocket = connection;
  // Rewards and costs are written as "type:id:count", where type 3 is an item and 4 a hero. Some
  // items lead further: item 40 names hero 1001, item 60 opens box 7 of `ChooseBox`, and item 70
  // names troops 101. Changing one row can therefore affect several tests, as `Rows`, `Sale`,
  // `Track` and `Days` are shared.
  TemplateReader.useTables({
    Rows: table(['id', 'cost', 'sort', 'rewards'], [1, '3:50:5,3:51:1', 2, ''], [2, '', 1, '3:40:1'], [3, '', 3, '']),
    Sale: table(
      ['id', 'sort', 'tabname', 'time', 'closetime', 'rewards'],
      [1, 3, 'Late', 0, DAY, '3:50:1|7'],
      [2, 1, 'Early', 0, DAY, ''],
      [3, 2, 'Early', 0, DAY, ''],
      [4, 0, 'Tomorrow', DAY, DAY, '3:51:1'],
    ),
    Gifts: table(['id', 'subtype'], [11001, 5]),
    MoreGifts: table(['id', 'subtype'], [21001, 7], [21002, 5]),
    First: table(['id', 'rewards', 'rewards_hero'], [1, '3:10001:5', '3:40:1'], [2, '3:10001:5', '3:60:1']),
    Days: table(
      ['id', 'item', 'vip', 'target', 'missiontype'],
      [10001, '3:50:1', '', '3,500', 8],
      [10010, '3:51:1', '', '', 0],
      [16001, '', 4, '', 0],
      [20003, '3:52:1', '', '', 0],
    ),
    Sums: table(['id'], [90001]),
    Ladder: table(['id', 'powershow'], [100, 0], [101, 10], [102, 500]),
    Item: table(['id', 'type', 'data', 'funid'], [40, 7, '1001:10', 0], [60, 1, '7', 13], [70, 12, '101', 0]),
    ChooseBox: table(['id', 'item'], [7, `4:${HeroId.ALDRIC}:1,3:70:1,3:52:1`]),
    Hero: table(['id', 'army2', 'potential'], [1001, 101, 5], [1002, 102, 5]),
    Fund_2: table(['id', 'type'], [1, 101], [2, 201]),
    Track: table(['id', 'day', 'freeRewards', 'payRewards'], [1, 1, '3:50:1', '3:51:1'], [2, 2, '', '3:51:1']),
    Festival: table(['id', 'top'], [1, '3:50:2,3:51:1'], [2, '3:52:1']),
    Sections: table(['id', 'defineid', 'type'], [1, 2, 1], [2, 3, 1], [3, 4, 1], [4, 5, 1]),
    Trades: table(['id', 'cost'], [1, '3:{s1}:10']),
    Stalls: table(['id', 'type', 'open', 'cost', 'rechargeid'], [1, 1, 0, '', ''], [2, 2, DAY, '', '']),
    Levels: table(['id', 'warlv', 'freerewards', 'payrewards'], [1, 1, '3:50:1', '3:51:1'], [2, 2, '3:50:1', '']),
    Daily: table(['id', 'lv'], [1, 1], [2, 20], [3, 40]),
    StarCard: table(['id'], [4001]),
    Discounts: table(['id'], [21], [22], [23], [24]),
    LineupRecommend: table(
      ['id', 'type', 'heroid', 'power'],
      [1, 1, '1001,1002', ''],
      [5, 2, '', 100],
      [6, 2, '', 200],
    ),
    GameConfig: table(['id', 'data'], [915034, '60'], [930070, `${NOW},${NOW + DAY}`]),
  });
  // The function reads `now` at each call, so a test can move the time without a new mock.
  vi.spyOn(CharData, 'getCurServerTime').mockImplementation(() => now);
  // Nothing goes to a server. Only the activity id of a request is noted, and the new length of
  // the list makes the call report success.
  vi.spyOn(Requests, 'send').mockImplementation(
    (_code, body) => !!requestedIds.push((body as { activityId: number }).activityId),
  );
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => stock[Number(id)] ?? 0);
  // Function 666 is the only locked one, so the condition "fun:666" in a plan keeps an activity
  // closed.
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockImplementation((id) => Number(id) !== 666);
});

beforeEach(() => {
  now = NOW;
  // The mock of `getResValue` holds on to this very object, so it is emptied rather than replaced.
  for (const id of Object.keys(stock)) delete stock[Number(id)];
  inst.m_mapAcivity.clear();
  inst.clearData();
  // Some tests switch on `iosVerify` or give the player power and line-ups, which would change the
  // lists and dots of later tests.
  Object.assign(GameConfig, { iosVerify: false });
  Object.assign(CharData, { m_aryBaseAttr: {}, TotalPower: 0, ToFivePower: 0, LineUp: undefined });
});

// Each activity differs from the defaults in one or two points. Number 3 is announced but not
// started, 4 has no time for its announcement, 5 has ended, 6 is hidden and 7 is locked. Numbers
// 10 to 12 have panels with rules of their own.
it('lists running and announced activities for each place where they are shown', () => {
  add(9, { define: { percent: 5, icon_out: 1 } });
  add(3, { status: 0, startTime: NOW + 1 });
  add(4, { status: 0, startTime: NOW + 1, showTime: -1 });
  add(5, { status: 2 });
  add(6, { isShow: false });
  add(7, { plan: { level1: 'fun:666' } });
  add(8, { define: { single: 2, panelid: TAB.ACTIVITY_GIFT } });
  add(10, { define: { panelid: TAB.ACTIVITY_BACK_MV } });
  add(11, { define: { panelid: TAB.ACTIVITY_GETBACK } });
  add(12, { status: 0, startTime: NOW + 1, define: { panelid: TAB.ACTIVITY_PAY_DISCOUNT } });
  const lists = () =>
    [ActivityShowType.ACTIVITY, ActivityShowType.WELFARE, ActivityShowType.HOME, ActivityShowType.PERCENT].map((type) =>
      inst.getActionList(type),
    );
  // Number 9 appears in three lists because its icon also stands on the home screen and it has a
  // percentage. Number 8 belongs to the welfare page alone, by its `single` of 2.
  expect(lists()).toEqual([[3, 9, 10], [8], [9], [9]]);
  // Two days later, number 4 is listed although its status is still 0, since its start has passed.
  // Number 10 has dropped out of the list by then.
  now += 2 * DAY;
  expect(inst.getActionList(ActivityShowType.ACTIVITY)).toEqual([3, 4, 9]);
  // During this mode, only the gift page in the welfare list remains.
  GameConfig.iosVerify = true;
  expect(lists()).toEqual([[], [8], [], []]);
});

// With the start at 60 and the end at 270, the countdown gives 60 and 1 before the start. At 60 it
// jumps to 270 - 60 = 210, and at 200 it gives 70.
it('counts down to the start of an announced activity, then to its end', () => {
  const quiz = add(1, { startTime: NOW + 60, endTime: NOW + 270 });
  // The countdown reads this clock and not the mocked server time, so it needs a mock of its own.
  const clock = vi.spyOn(TimeUtil, 'curStimeStamp', 'get');
  const left = [0, 59, 60, 200].map((passed) => {
    clock.mockReturnValue(NOW + passed);
    return getActivityTime(quiz);
  });
  // Restored before the expectation, so that a failure here does not leave later tests with a
  // stopped clock.
  clock.mockRestore();
  expect(left).toEqual([60, 1, 210, 70]);
});

it('can ignore the level that a running activity requires, but never that of the privilege card', () => {
  add(1, { plan: { level1: 'fun:666' } });
  add(2, { plan: { level1: 'fun:666' }, define: { panelid: TAB.ACTIVITY_PRIVILEGE } });
  // The second argument tells `isStart` to ignore the level. It helps the first activity but not
  // the second, which has the same condition and the panel of the privilege card.
  expect([inst.isStart(1), inst.isStart(1, true), inst.isStart(2, true)]).toEqual([false, true, false]);
});

it('requests the rows of an activity after its start, at most every ten seconds', () => {
  requestedIds.length = 0;
  add(101, { status: 0, startTime: NOW + 5 });
  add(102, { status: 0, startTime: NOW + 5 });
  expect(inst.isStart(101)).toBe(false);
  // From here on the start time has passed while the status is still 0, so the activity counts as
  // started and its rows have to be fetched.
  now += 5;
  for (let second = 0; second < 9; second++) {
    expect([inst.isStart(101), inst.isStart(102)]).toEqual([true, true]);
    world.advance(1000);
  }
  // Nine calls for each activity led to one request each. The limit applies to each activity
  // separately, otherwise 102 would have been held back by 101.
  expect(requestedIds).toEqual([101, 102]);
  // Eleven seconds have now passed since the first request, so the next call for 102 sends
  // another. Number 101 is not asked about again and stays at one.
  world.advance(2000);
  inst.isStart(102);
  expect(requestedIds).toEqual([101, 102, 102]);
});

// The results are not always ids of rows. Open steps 22 and 23 of the discount give 2 and 3, and a
// discount with all steps claimed gives 100. Funds and subscriptions give multiples of 100 even
// without any rows. For the targets, row 3 counts as left because the table has it and no status
// for it was sent. A claimable row, such as 2 in the first case, is not left to buy.
it.each<[name: string, setup: Setup, left: number[], player?: Record<number, number>]>([
  ['open rows', { rows: { 1: OPEN, 2: CLAIMABLE, 3: OPEN } }, [1, 3]],
  ['a hidden activity', { rows: { 1: OPEN }, isShow: false }, []],
  ['targets that were never sent', { define: { id: 2 }, rows: { 1: CLAIMED, 2: OPEN } }, [2, 3]],
  ['the time shop', { define: { id: 10 }, rows: { 1: OPEN } }, [2, 3]],
  ['funds', { define: { id: 12 }, mapOtherInfo: { fund1: 1, fund2: 0 } }, [200, 300]],
  [
    'the rebate of the day',
    { define: { id: 28 }, rows: { 4: OPEN }, mapOtherInfo: { buyId: 4, buyTime: NOW - 1 } },
    [1],
  ],
  [
    'the rebate of tomorrow',
    { define: { id: 28 }, rows: { 4: OPEN }, mapOtherInfo: { buyId: 4, buyTime: NOW + 1 } },
    [],
  ],
  [
    'steps of the discount',
    {
      define: { id: 36, panelid: TAB.ACTIVITY_PAY_DISCOUNT, template: 'Discounts' },
      rows: { 21: CLAIMED, 22: OPEN, 23: OPEN, 24: CLAIMED },
      mapOtherInfo: { buyTime: NOW + 9 },
    },
    [2, 3],
  ],
  [
    'a discount that was used up',
    {
      define: { id: 36, panelid: TAB.ACTIVITY_PAY_DISCOUNT, template: 'Discounts' },
      rows: { 21: CLAIMED, 22: CLAIMED, 23: CLAIMED, 24: CLAIMED },
      mapOtherInfo: { buyTime: NOW + 9 },
    },
    [100],
  ],
  ['subscriptions', { define: { id: 53 } }, [100, 200]],
  ['the daily gift', { define: { id: 56 } }, [1]],
])('lists what can still be bought: %s', (_name, setup, left) => {
  add(1, setup);
  expect(getActionBuyItem(1)).toEqual(left);
});

it('fires a single event when nothing is left to buy, also when the activity ends', () => {
  const listener = vi.fn();
  // The listener also serves as its own caller, which lets `offAllCaller` remove it at the end.
  GameEventManager.on(GameEventType.ACTIVITY_BUY_STATE_UPDATE, listener, listener);
  const activity = add(1, { rows: { 1: OPEN } });
  add(2, { rows: { 1: OPEN } });
  // These first calls matter: they record that both activities have something left, so that the
  // updates below have a change to report.
  expect([ActivityLogic.isActionBuyState(1), ActivityLogic.isActionBuyState(2)]).toEqual([true, true]);
  activity.mapItem.get(1)!.status = CLAIMED;
  // The recorded answer stays true after the last row is claimed, until `updateActionBuyState`
  // works it out anew.
  expect(ActivityLogic.isActionBuyState(1)).toBe(true);
  updateActionBuyState(1);
  // The second update finds no change and fires nothing, so the listener has a single call for
  // activity 1.
  updateActionBuyState(1);
  // An activity that is gone from the store has nothing left to buy, so its update fires the event
  // as well.
  inst.m_mapAcivity.delete(2);
  updateActionBuyState(2);
  expect([listener.mock.calls, ActivityLogic.isActionBuyState(1)]).toEqual([[[1], [2]], false]);
  GameEventManager.offAllCaller(listener);
});

it('finds shops by the items that they sell now', () => {
  add(1, { define: { id: 87, template: 'Sale' } });
  add(2, { define: { panelid: TAB.ACTIVITY_DIRECT_SHOPING_GIFT, template: 'Sale' } });
  add(3, {
    define: { panelid: TAB.ACTIVITY_GIFT, template: 'Gifts,MoreGifts' },
    rows: { 11001: CLAIMED, 21001: OPEN },
  });
  // Tabs follow the column `sort`: row 2 gives "Early", row 3 repeats it and is dropped, and row 1
  // gives "Late". "Tomorrow" would come first, but it opens a day later. Activity 2 uses the same
  // table and still has no tabs, as its define id is not 87.
  expect([getTabInfo(1), getTabInfo(2)]).toEqual([['Early', 'Late'], []]);
  // Item 50 is sold directly, 52 in a box, and 51 only from tomorrow. Activity 1 is not a gift shop.
  expect(
    [
      [2, 50],
      [2, 52],
      [2, 51],
      [1, 50],
    ].map(([id, item]) => findRewardItem(id, item)),
  ).toEqual([true, true, false, false]);
  // The last call passes the id of the gift itself, and row 21001 is still open.
  expect([findResourceGift(10003), findResourceGift(10004), findResourceGift(0, 21001)]).toEqual([true, false, true]);
});

it('finds the step of the first recharge that offers a hero, troops or an item', () => {
  // Without a first recharge activity, the answers are -1 for the step and 0 for the state.
  expect([getPayFirstHeroTab(4, 1002), ActivityLogic.isPayFirst()]).toEqual([-1, 0]);
  const activity = add(1, { define: { type: 1, template: 'First' }, rows: { 2: OPEN, 1: CLAIMABLE } });
  // Steps count from 0, so 1 is the second row. Its item 60 opens box 7, which holds the hero and,
  // through item 70, troops 101. Hero 1001 is not found, although item 40 in the first row names
  // it.
  expect([getPayFirstHeroTab(4, 1002), getPayFirstHeroTab(3, 101), getPayFirstHeroTab(4, 1001)]).toEqual([1, 1, -1]);
  expect(ActivityLogic.isPayFirst()).toBe(1);
  // Once all steps are claimed, the activity no longer offers anything, and both answers are the
  // same as without it.
  for (const row of activity.mapItem.values()) row.status = CLAIMED;
  expect([getPayFirstHeroTab(4, 1002), ActivityLogic.isPayFirst()]).toEqual([-1, 0]);
});

it('finds the heroes and troops that the recruitment events feature', () => {
  add(1, { define: { panelid: PANEL.ACTIVITY_RECRUIT } });
  const gods = add(2, { define: { panelid: PANEL.ACTIVITY_HERO_RECRUIT }, aryGMReplace: ['1002:1003', '5'] });
  // The table `Rows` names no hero directly. Its one reward is item 40, which leads to hero 1001,
  // and the row of that hero in `Hero` gives troops 101.
  expect([getActivityRecruitID(), getActivityRecruitHeroID(), getActivityTimelimitRecruitArmyID()]).toEqual([
    1001, 1001, 101,
  ]);
  // The heroes come from the first entry of `aryGMReplace`. Hero 1003 has no row in `Hero`, so
  // only the troops of 1002 are listed.
  expect([getActivityGodRecruitHeroIDs(), getActivityGodRecruitArmyIDs()]).toEqual([[1002, 1003], [102]]);
  // An event that has not started features nobody, and the answer is 0 instead of an id.
  gods.status = 0;
  gods.startTime = NOW + 1;
  expect(getActivityGodRecruitHeroID()).toBe(0);
});

it.each([
  [2, '3'],
  [8, '500'],
  [61, 0],
  [7, '3,500'],
])('reads the goal of missions of type %i', (type, goal) => {
  // The type of a mission decides which part of "3,500" is the goal: type 2 takes the first
  // number, type 8 the second, type 7 the whole text, and type 61 has none.
  expect(getActMaxNum('3,500', type)).toBe(goal);
});

it("groups the rows of an activity by day, and opens each day at five o'clock", () => {
  const rows = TemplateReader.getTemplateArray('Days' as string) as never[];
  const activity = add(1, {
    define: { panelid: PANEL.ACTIVITY_THREE_DAY_TARGET, template: 'Rows,Days' },
    rows: { 10001: CLAIMED, 10010: CLAIMED, 16001: CLAIMED },
  });
  // The id gives the place: 10010 is number 10 of day 1 and lands at [0][9], and 20003 is number 3
  // of day 2 and lands at [1][2].
  const grid = getDoubleAry(rows) as { id: number }[][];
  expect([grid[0][9].id, grid[1][2].id]).toEqual([10010, 20003]);
  // The second day begins at five o'clock.
  now += DAY + 4 * 3600;
  // `severDayTips` is read only after this call, which brings it up to date for the days that are
  // open. At four o'clock that is still one day, and its rows are all claimed.
  isShowTreeRed(rows, activity);
  expect([ActivityLogic.severDayTips, isThreeDayTargetHaveShop(50), isThreeDayTargetHaveShop(52)]).toEqual([
    [false],
    false,
    false,
  ]);
  now += 3600;
  isShowTreeRed(rows, activity);
  // An hour later the second day is there. Item 52 comes from row 20003, which has no status yet
  // and so counts as not claimed.
  expect([ActivityLogic.severDayTips, isThreeDayTargetHaveShop(52)]).toEqual([[false, true], true]);
});

it.each<[name: string, status: Record<number, number>, vip: number, proc: string, red: boolean]>([
  ['a mission below its goal', { 10001: OPEN }, 0, '499', false],
  ['a mission that has reached it', { 10001: OPEN }, 0, '500', true],
  ['a mission that was claimed', { 10001: CLAIMED }, 0, '500', false],
  ['a gift for higher VIP levels', { 16001: OPEN }, 3, '', false],
  ['a gift for this VIP level', { 16001: OPEN }, 4, '', true],
  ['a row of tomorrow', { 20003: CLAIMABLE }, 0, '', false],
  ['a box for what was done on all days', { 90001: CLAIMABLE }, 0, '', true],
])('shows a red dot for the missions of a day: %s', (_name, rows, vip, proc, red) => {
  // The gift 16001 requires VIP level 4, so 3 gives no dot and exactly 4 does.
  vi.spyOn(CharData, 'vipLv', 'get').mockReturnValue(vip);
  const activity = add(1, { define: { panelid: PANEL.ACTIVITY_CROSS_SERVER_TASK, template: 'Days,Sums' }, rows });
  // Progress is kept apart from the status of the row. Mission 10001 has type 8 and the target
  // "3,500", so its goal is 500: with 499 there is no dot, with 500 there is one, even though the
  // row is still open.
  activity.resultInfo.mapActivityDatas.set(10001, Object.assign(new ActivityItemInfo(), { proc }));
  expect(ActivityLogic.isShowRedDot(1)).toBe(red);
});

// The rungs 101 and 102 require a power of 10 and 500. The second ladder is finished, so it adds
// no red dot, but it does take part in the questions about time left and about what is new.
it('finds the next stage of a ladder, its red dot and its time left', () => {
  const ladder = add(1, {
    endTime: NOW + 50,
    define: { type: TYPE.ACTIVITY_TPCW, panelid: PANEL.ACTIVITY_TIMELIMIT_ACT, template: 'Ladder' },
    rows: { 101: OPEN, 102: OPEN },
  });
  add(2, {
    endTime: NOW + 90,
    define: { type: TYPE.ACTIVITY_TPCW, panelid: PANEL.ACTIVITY_TIMELIMIT_ACT, template: 'Ladder' },
    rows: { 101: CLAIMED, 102: CLAIMED },
  });
  const state = () => [getGQID(ladder), isAllChalengeByGodWill(ladder), getActRedByDefineId(TYPE.ACTIVITY_TPCW)];
  // The player's power is 0 here, which is too little for rung 101. With 100 it is enough, and the
  // dot appears.
  expect(state()).toEqual([101, false, false]);
  CharData.TotalPower = 100;
  expect(state()).toEqual([101, false, true]);
  // A claimable rung counts as passed, so 102 is next. It needs 500, and the dot goes out.
  ladder.mapItem.get(101)!.status = CLAIMABLE;
  expect(state()).toEqual([102, false, false]);
  ladder.mapItem.get(102)!.status = CLAIMED;
  // With no rung left, the last one, 102, is still returned. The time left is that of the ladder
  // that ends first: 50, not 90.
  expect([state(), getLeftTimesAct(TYPE.ACTIVITY_TPCW)]).toEqual([[102, true, false], 50]);
  expect([isNewTPCW(ladder), getActAniByDefineId(TYPE.ACTIVITY_TPCW)]).toEqual([true, true]);
  // A ladder is new until its id is in this stored list. The animation stops here, where both
  // ladders have been seen.
  GameLocalStorage.setJSON('ActivityTimeLimitActTotal', [{ activityId: 1 }, { activityId: 2 }]);
  expect([isNewTPCW(ladder), getActAniByDefineId(TYPE.ACTIVITY_TPCW)]).toEqual([false, false]);
});

it('shows red dots by the rules of each page', () => {
  // Replaces activity 1 on each call, so the cases do not influence one another.
  const red = (setup: Setup) => {
    add(1, setup);
    return ActivityLogic.isShowRedDot(1);
  };
  expect([
    red({ rows: { 1: OPEN } }),
    red({ rows: { 1: CLAIMABLE } }),
    red({ rows: { 1: CLAIMABLE }, status: 0, startTime: NOW + 1 }),
  ]).toEqual([false, true, false]);
  // A daily dot is shown until the player has opened the activity.
  expect([red({ plan: { dailyred: 1 } }), red({ plan: { dailyred: 1 }, isShowRedDot: false })]).toEqual([true, false]);

  const fund = { define: { panelid: TAB.ACTIVITY_FUND }, rows: { 1: CLAIMABLE, 2: CLAIMABLE } };
  // Claimable rows are not enough for a fund. Here `fund1` alone gives no dot either, and `fund2`
  // does.
  expect([
    red(fund),
    red({ ...fund, mapOtherInfo: { fund1: 1 } }),
    red({ ...fund, mapOtherInfo: { fund2: 1 } }),
  ]).toEqual([false, false, true]);

  // Row 1 costs five of item 50 and one of item 51. Twelve of item 50 do not help while 51 is
  // missing; the dot comes with the first one of it.
  const exchange = add(1, { define: { panelid: TAB.ACTIVITY_EXCHANGE_LIMITED_TIME }, rows: { 1: OPEN, 2: OPEN } });
  exchange.mapItem.get(1)!.leftNum = 4;
  Object.assign(stock, { 50: 12 });
  setExchangeRecord(1, true);
  expect(ActivityLogic.isShowRedDot(1)).toBe(false);
  stock[51] = 1;
  expect(ActivityLogic.isShowRedDot(1)).toBe(true);
  // Switching off the reminder for this row removes the dot, although the exchange can still be
  // paid for.
  setExchangeRecord(1, false);
  expect(ActivityLogic.isShowRedDot(1)).toBe(false);

  const sale = { define: { id: 25, template: 'Sale' }, rows: { 1: CLAIMABLE } };
  add(1, sale);
  // A tab name limits the question to the rows of that tab. The claimable row 1 belongs to "Late".
  expect([ActivityLogic.isShowRedDot(1, 'Late'), ActivityLogic.isShowRedDot(1, 'Early')]).toEqual([true, false]);
});

it('shows a red dot for rewards of the days so far, and for goods that the points can buy', () => {
  // `proc` is 1, so only the rewards of day 1 count; those of day 2 give no dot yet.
  const track = add(1, { define: { panelid: TAB.ACTIVITY_LATELOG, template: 'Track' }, mapOtherInfo: { proc: 1 } });
  expect(ActivityLogic.isShowRedDot(1)).toBe(true);
  // The record 10 marks the free reward of row 1 as taken. After the purchase below, the paid
  // reward of the same row is still waiting, and the dot returns.
  track.arySelfRecord = [10];
  expect(ActivityLogic.isShowRedDot(1)).toBe(false);
  track.mapOtherInfo.isBuy = 1;
  expect(ActivityLogic.isShowRedDot(1)).toBe(true);

  // The price is 30 points: 29 are too few, exactly 30 are enough. An entry of false for the item
  // in `customParam` silences the dot again.
  const shop = add(2, {
    define: { panelid: TAB.ACTIVITY_POINTS_SHOP },
    rows: { 7: OPEN },
    mapOtherInfo: { value: 29 },
    aryGMReward: [{ id: 7, price: '30' }] as never,
  });
  shop.mapItem.get(7)!.leftNum = 1;
  expect(ActivityLogic.isShowRedDot(2)).toBe(false);
  shop.mapOtherInfo.value = 30;
  expect(ActivityLogic.isShowRedDot(2)).toBe(true);
  shop.customParam = new Map([[7, false]]);
  expect(ActivityLogic.isShowRedDot(2)).toBe(false);
});

it('shows a red dot for a festival if one of its sections has a red dot', () => {
  add(1, { define: { panelid: PANEL.ACTIVITY_HOLIDAY, template: 'Sections' } });
  // The id of the activity is also its define id, because the table `Sections` refers to its
  // sections by `defineid` 2 to 5.
  const section = (id: number, panelid: number, template: string, rows: Record<number, number>, fields: Setup = {}) =>
    add(id, { ...fields, define: { id, panelid, template, itemid: '60' }, rows });
  const days = section(2, PANEL.ACTIVITY_HOLIDAY_SIGN, 'Track', { 1: OPEN, 2: OPEN });
  const deeds = section(3, PANEL.ACTIVITY_HOLIDAY_WELFARE, 'Track', { 1: CLAIMABLE });
  const trades = section(4, PANEL.ACTIVITY_HOLIDAY_CHANGE, 'Trades', { 1: OPEN });
  const stalls = section(5, PANEL.ACTIVITY_HOLIDAY_SHOP, 'Stalls', { 1: CLAIMED, 2: OPEN });
  trades.mapItem.get(1)!.leftNum = stalls.mapItem.get(2)!.leftNum = 1;
  const calls = () => [1, 2, 3, 4, 5].filter((id) => ActivityLogic.isShowRedDot(id));
  // Activity 2 has an open row for the first day, and the festival, activity 1, follows it. The
  // claimable row of activity 3 gives no dot, which the next expectation confirms once the first
  // day is claimed.
  expect(calls()).toEqual([1, 2]);
  days.mapItem.get(1)!.status = CLAIMED;
  expect([calls(), deeds.mapItem.get(1)!.status]).toEqual([[], CLAIMABLE]);
  // The cost "3:{s1}:10" is filled in with `itemid` 60, so ten of that item are needed and nine
  // are not enough.
  stock[60] = 10;
  expect(calls()).toEqual([1, 4]);
  stock[60] = 9;
  now += DAY + 6 * 3600;
  // Past five o'clock on the next day, the second row of activity 2 is due, and the second stall,
  // which opens after one day, has goods.
  expect(calls()).toEqual([1, 2, 5]);
});

// At level 1, only the first row of `Levels` counts. Its free reward is taken by the record 10,
// and buying the order adds its paid reward. The free reward of level 2 never causes a dot here.
it('shows a red dot for the rewards of a war order', () => {
  const order = add(1, {
    define: { panelid: PANEL.ACTIVITY_WARORDER, template: 'Levels' },
    mapOtherInfo: { level: 1 },
  });
  const calls = () => ActivityLogic.isShowRedDot(1);
  expect(calls()).toBe(true);
  order.arySelfRecord = [10];
  expect(calls()).toBe(false);
  order.mapOtherInfo.isBuy = 1;
  expect(calls()).toBe(true);
});

it('adds the extra rewards of a festival while it is running, and requires all five fortune cards', () => {
  const festival = add(1, { define: { type: TYPE.HOLIDAYWELFARE, template: 'Festival' } });
  // The result begins with a comma so that it can be added to an existing list of rewards. By
  // default each reward gets a fourth part, -1, which the argument true leaves out.
  expect([ActivityLogic.getActivityHolidayWelfare(), ActivityLogic.getActivityHolidayWelfare(true)]).toEqual([
    ',3:50:2:-1,3:51:1:-1',
    ',3:50:2,3:51:1',
  ]);
  festival.status = 2;
  expect(ActivityLogic.getActivityHolidayWelfare()).toBe('');

  add(2, { define: { panelid: PANEL.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE } });
  // Four of the five cards are there. The three of 20110 do not make up for the missing 20112.
  Object.assign(stock, { 20108: 1, 20109: 1, 20110: 3, 20111: 1 });
  expect(getFortunueFive()).toBe(false);
  stock[20112] = 1;
  expect(getFortunueFive()).toBe(true);
});

it('chooses the daily gift by level, and opens star cards when the recruitment event has some', () => {
  add(1, { define: { panelid: TAB.ACTIVITY_DAILY_GIFT, template: 'Daily' } });
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(20);
  // The rows begin at levels 1, 20 and 40. Level 20 already reaches the second row.
  expect(getRightID()).toBe(2);
  // Both rows are claimable, but neither id is in the table `StarCard`, so there is no gift and no
  // dot until row 4001 is added.
  const recruitment = add(2, { define: { type: TYPE.HERORECUIT }, rows: { 1: CLAIMABLE, 4002: CLAIMABLE } });
  expect([isOpenLimitedTimeGift(), isShowRedDot_LimitedTimeGift()]).toEqual([false, false]);
  recruitment.mapItem.set(4001, Object.assign(new ActivityItemInfo(), { status: CLAIMABLE }));
  expect([isOpenLimitedTimeGift(), isShowRedDot_LimitedTimeGift()]).toEqual([true, true]);
});

it('shows red dots for the rewards of recommended line-ups', () => {
  // The faked `getHeroById` looks into this list at each call, so heroes can be added later.
  const heroes: unknown[] = [];
  Object.assign(ManageBasis.classes, {
    HeroData: { getHeroById: (id: number) => heroes.includes(id) },
    HeroLogic: { getIsShowHero: () => true },
  });
  const lineUp = { rewardId: 0, recommend: {} as Record<number, number>, pass: {} as Record<number, boolean> };
  Object.assign(CharData, { LineUp: lineUp, ToFivePower: 150 });
  const dots = () => [getGettingStrongerShowRed1(), getGettingStrongerShowRed2(1)];
  expect(dots()).toEqual([true, true]);
  // A power of 150 reaches row 5, which needs 100, but not row 6 with 200. With row 5 rewarded and
  // the line-ups marked as seen, both dots go out.
  lineUp.rewardId = 5;
  seenLineups.isGettingStrongerShowRed1 = true;
  expect(dots()).toEqual([false, false]);
  // Line-up 1 has two rewards: one for passing it and one for owning its heroes 1001 and 1002.
  // `recommend` records what was taken: 1 ends the first dot, and 3 ends both.
  lineUp.pass[1] = true;
  expect(dots()[1]).toBe(true);
  lineUp.recommend[1] = 1;
  expect(dots()[1]).toBe(false);
  heroes.push(1001, 1002);
  expect(dots()[1]).toBe(true);
  lineUp.recommend[1] = 3;
  expect(dots()[1]).toBe(false);
  // Clearing the activity data also has to forget what was seen, or the dot would stay off for the
  // next login.
  inst.clearData();
  expect(seenLineups.isGettingStrongerShowRed1).toBe(false);
});
