/*
 * Feeds the activity store with server messages and checks what it keeps and what it passes on.
 * Helpers build the messages and hand them to the receive functions; the tests then look at `inst`
 * and at the lists of events, reports, shown rewards and sent requests. Tables and mocks are set
 * up once, while the store and the lists are reset before each test. Within a test, activity 5
 * carries over from one step to the next.
 */
import { sendGetReward, recvGetReward } from './claims';
import { isExchangeRecord, setExchangeRecord } from './exchangeReminders';
import { updateActivityBaseInfo, recvGetAllActivityBaseInfo } from './receivedActivities';
import { recvUpdateActivityItem } from './receivedProgress';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { ACTIVITY_TAB as TAB } from '../core/ACTIVITY_TAB';
import { DAY } from '../core/day';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx as PANEL } from '../core/PanelManageIdx';
import { PlatformType } from '../core/PlatformType';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { startHeadless } from '../engine/testing/headless';
import { CharData } from '../player/CharData';
import { decode, encode, type Init, type MessageName } from '../proto/codec';
import type { Messages } from '../generated/proto/messages';
import { Proto } from '../proto/Proto';
import { ActivityLogic } from './ActivityLogic';
import { ActivityRankData } from './ActivityRankData';
import { ActivityResultInfo } from './ActivityResultInfo';
import { connection, sent } from '../core/testing/sentRequests';
import { partOf } from '../core/testing/partOf';
import { ItemId } from '../core/testing/ids';

/**
 * Noon of day 100, in seconds. The mocked next reset is at 5 o'clock on day 101, so `100 * DAY`, a
 * midnight, still belongs to the previous game day.
 */
const NOW = 100 * DAY + 12 * 3600;
const UID = 77;
const { inst } = ActivityLogic;
const { GAME_STORAGE_ACTIVITY_RED_DOT: READ, GAME_STORAGE_ACTIVITY_EXCHANGE_FILTER: REMINDERS } = SysGameConfig;
const { ProtoActivity_ActivityGetActivityRewardReq: CLAIM } = Proto.API;

type Base = Init<Messages['ProtoActivity.ActivityBaseInfo']>;

/** A message as the client receives it: fields that are not set have their default values. */
const message = <N extends MessageName>(name: N, fields: Init<Messages[N]>): Messages[N] =>
  decode(name, encode(name, fields));
/**
 * By default, activity 5 runs on plan 1 without an end. Times arrive in milliseconds and are
 * stored in seconds: 5000 is read back as 5, while -1 stays -1.
 */
const base = (fields: Base) =>
  message('ProtoActivity.ActivityBaseInfo', {
    activityId: 5,
    planid: 1,
    status: 1,
    startTime: 5000,
    endTime: -1,
    showTime: -1,
    ...fields,
  });
/**
 * The flag says whether the player's own data came along. It is true even for `selfInfo: {}`,
 * because an empty object is truthy. Without that data, the store may ask the server for it.
 */
const update = (fields: Base) => updateActivityBaseInfo(base(fields), !!fields.selfInfo);
const patch = (fields: Init<Messages['ProtoActivity.ActivityUpdateItemResp']>) =>
  recvUpdateActivityItem(message('ProtoActivity.ActivityUpdateItemResp', { activityId: 5, ...fields }));
const all = (...activitys: Base[]) =>
  recvGetAllActivityBaseInfo(
    message('ProtoActivity.ActivityGetAllActivityInfoResp', { activitys: activitys.map(base) }),
  );
const rows = (states: Record<number, number>) => ({
  detailInfos: Object.fromEntries(Object.entries(states).map(([id, status]) => [id, { status }])),
});

let events: [string, unknown][];
let reports: unknown[][];
const shown: unknown[] = [];
let vip = 1;
let isPaymentHidden = false;

const table = (key: string[], ...data: unknown[][]) => ({ key, data });
const defined = (id: number, panelid: number, type = 900 + id) => [id, type, panelid, `Kind ${id}`, 'Rows,Shop'];
/**
 * Columns are id, definition, `dailyred` and `close_end`. Plans 1 and 7 share definition 1. Only
 * plan 2 has `dailyred` set, for the daily dot, and only 101 to 105 have `close_end`, for the test
 * of hidden activities.
 */
const plans = [
  [1, 1, 0, 0],
  [2, 2, 1, 0],
  [7, 1, 0, 0],
  [28, 28, 0, 0],
  [36, 36, 0, 0],
  [37, 37, 0, 0],
  [55, 55, 0, 0],
  [60, 60, 0, 0],
  [70, 70, 0, 0],
  ...[101, 102, 103, 104, 105].map((id) => [id, id, 0, 1]),
];

beforeAll(() => {
  startHeadless();
  TemplateReader.useTables({
    ActivityPlan: table(
      ['id', 'define', 'dailyred', 'close_end', 'name', 'level1'],
      ...plans.map((plan) => [...plan, `Plan ${plan[0]}`, '']),
    ),
    ActivitySP: table(['id', 'type', 'name'], [900, 901, 'Made by hand']),
    ActivityDefine: table(
      ['id', 'type', 'panelid', 'name', 'template'],
      defined(1, 0),
      defined(2, 0),
      defined(28, TAB.ACTIVITY_PAY_DISCOUNT),
      defined(36, 0, 36),
      defined(37, PANEL.ACTIVITY_HERO_RECRUIT, 37),
      defined(55, TAB.ACTIVITY_TREASURE_EXPLORATION),
      defined(60, 0),
      defined(70, 0, 4),
      defined(101, 0),
      defined(102, TAB.ACTIVITY_FUND),
      defined(103, TAB.ACTIVITY_LATELOG),
      defined(104, TAB.ACTIVITY_BINDPHONE),
      defined(105, PANEL.ACTIVITY_DIAOCHA),
    ),
    Rows: table(
      ['id', 'rewards', 'freeRewards', 'payRewards'],
      [1, '3:1:1|9', '3:11:1', '3:12:1'],
      [2, '3:2:1', '3:21:1', '3:22:1'],
    ),
    Recruit: table(['id', 'rewards'], [1, '3:{s1}:10']),
    Shop: table(['id', 'rewards'], [20001, '3:7:1']),
    Item: table(['id', 'name'], [10001, 'Gold'], [50, 'Soul']),
  });
  vi.spyOn(CharData, 'getCurServerTime').mockImplementation(() => NOW);
  vi.spyOn(CharData, 'getDayResetTime').mockImplementation(() => 101 * DAY + 5 * 3600);
  vi.spyOn(CharData, 'getResValue').mockImplementation(() => 7);
  vi.spyOn(SysGameConfig, 'NOSHOWPAYFLAG', 'get').mockImplementation(() => isPaymentHidden);
  vi.spyOn(CharData, 'vipExp', 'get').mockImplementation(() => vip);
  vi.spyOn(FunctionManage.inst, 'IsOpenEx').mockImplementation(() => true);
  Object.assign(ManageBasis, {
    CharData,
    ActivityLogic: inst,
    SdkProcess: { platform: '' },
    GameSocket: connection,
    DataStatistics: {
      TaskUpload: (...report: unknown[]) => reports.push(report),
      ShopUpload: (...report: unknown[]) => reports.push(report),
    },
    PanelManage: {
      showPanel: (_id: number, record: { item?: unknown }) => shown.push(record.item),
      getPanelUIParam: () => ({}),
    },
  });
  // The real function must be taken before the spy replaces it, or the mock would call itself
  // without end. It still runs after the recording, so that listeners react.
  const { event } = GameEventManager;
  vi.spyOn(GameEventManager, 'event').mockImplementation(
    (name, data) => (
      events.push([name, Array.isArray(data) ? (data as unknown[])[0] : data]),
      event.call(GameEventManager, name, data)
    ),
  );
});

beforeEach(() => {
  CharData.m_playerUid = UID;
  vip = 1;
  inst.clearData();
  Requests.clearData();
  for (const list of [shown, sent]) list.length = 0;
  events = [];
  reports = [];
  isPaymentHidden = false;
  for (const key of [READ, REMINDERS]) GameLocalStorage.setItem(key, '');
});

it('stores an activity from its announcement to its end', () => {
  update({ status: 2 });
  expect([inst.getData(5), events]).toEqual([null, []]);
  update({ status: 0, selfInfo: { ...rows({ 1: 0, 2: 0 }), otherInfo: { free: 1 }, selfRecord: [1, 2] } });
  expect(inst.getData(5)).toMatchObject({ startTime: 5, endTime: -1, arySelfRecord: [2, 1] });
  update({ status: 1 });
  expect(sent).toEqual([[Proto.API.ProtoActivity_ActivityGetActivityInfoReq, { activityId: 5 }]]);
  // The update is merged into what is known: row 1 goes, row 2 changes, row 3 is added, and record
  // 3 is put before the older ones.
  patch({ ...rows({ 2: 1, 3: 1 }), delIds: [1], otherInfo: { paid: 2 }, selfRecord: [3] });
  expect(inst.getData(5)).toMatchObject({ mapOtherInfo: { free: 1, paid: 2 }, arySelfRecord: [3, 2, 1] });
  expect([...inst.getData(5)!.mapItem].map(([id, { status }]) => [id, status])).toEqual([
    [2, 1],
    [3, 1],
  ]);
  events = [];
  updateActivityBaseInfo(message('ProtoActivity.ActivityBaseInfo', { activityId: 5, status: 2 }), false);
  expect([inst.getData(5), events]).toEqual([null, [['ACTIVITY_UPDATE', { activityId: 5 }]]]);
  // The activity is already gone, so the reward has to come from the message itself: `1_3:9:4` is
  // row 1 with the reward `3:9:4`.
  patch({ awardIds: '1', tempStr: { rewards: '1_3:9:4' } });
  expect([events.at(-1), shown]).toEqual([['ACTIVITY_UPDATE', { activityId: 5 }], [['3:9:4']]]);
});

it('replaces all activities by a new list, except those that the build must not show', () => {
  all({ activityId: 1 }, { activityId: 2 });
  inst.getData(1)!.isShow = false;
  // Plan 999 is not in the table, so activity 3 is left out. Activity 2 is not in the new list and
  // goes. Activity 1 loses the `isShow` that was set by hand.
  all({ activityId: 3, planid: 999 }, { activityId: 1 });
  expect([[...inst.m_mapAcivity.keys()], inst.getData(1)!.isShow]).toEqual([[1], true]);
  all({ activityId: 3 }, { activityId: 1, status: 0 }, { activityId: 2 });
  expect(inst.getDataByDefineID(1)?.activityId).toBe(2);
  isPaymentHidden = true;
  // Plans 1 and 7 have the same definition, yet only activity 1 is left out when payments are
  // hidden, so the definition alone does not decide.
  all({ activityId: 1 }, { activityId: 2, planid: 7 });
  expect([...inst.m_mapAcivity.keys()]).toEqual([2]);
  updateActivityBaseInfo(message('ProtoActivity.ActivityBaseInfo', { activityId: 2, status: 2 }), false);
  expect(inst.m_mapAcivity.size).toBe(0);
});

it('finds the tables and texts of an activity', () => {
  // The index 2 is added to each table name. In the rewards, a bar separates the rows and an
  // underscore ends the row id, while commas separate the items of one row.
  update({ index: 2, selfInfo: { tempStr: { rewards: '5_3:1:1,3:2:1|6_3:3:1' } } });
  expect([inst.getData(5)!.getTemplateName(), [...inst.getData(5)!.tempRewards]]).toEqual([
    'Rows2,Shop2',
    [
      [5, '3:1:1,3:2:1'],
      [6, '3:3:1'],
    ],
  ]);
  // Plan 70 has type 4 and gets the table `Recruit`, without the index and whatever its definition
  // names. Activity 7 has no plan; its `defineId` 901 leads to the `ActivitySP` row of that type.
  update({ activityId: 6, planid: 70, index: 2 });
  update({ activityId: 7, planid: 0, isGm: true, defineId: 901 });
  expect([inst.getData(6)!.getTemplateName(), inst.getData(6)!.isGM, inst.getData(7)!.temActivityPlan.name]).toEqual([
    'Recruit',
    true,
    'Made by hand',
  ]);
});

it('holds back the pay discount until the player has paid, and then uses its real times', () => {
  vip = 0;
  update({ planid: 28 });
  expect([inst.getData(5)!.status, inst.getData(5)!.startTime, inst.isStart(5), inst.isNotice(5)]).toEqual([
    0,
    99999999999,
    false,
    false,
  ]);
  // No new message follows, so the status and the times must depend on the payment state at the
  // moment they are read.
  vip = 1;
  expect([inst.getData(5)!.status, inst.getData(5)!.startTime, inst.isStart(5)]).toEqual([1, 5, true]);
});

// A mark is a time, a colon, and the read ids, each followed by a comma. A mark from before the
// last reset, or without a colon, counts as unread and is erased.
it.each([
  ['read today', `${NOW - 60}:5,9,`, false, `${NOW - 60}:5,9,`],
  ['read yesterday', `${100 * DAY}:5,`, true, ''],
  ['a damaged mark', '5,9', true, ''],
])('shows a daily dot once a day: %s', (_name, mark, dot, left) => {
  GameLocalStorage.setItem(READ, mark);
  update({ planid: 2 });
  expect([inst.getData(5)!.isShowRedDot, GameLocalStorage.getItem(READ)]).toEqual([dot, left]);
  inst.openActionWnd(5);
  update({ planid: 2 });
  expect(inst.getData(5)!.isShowRedDot).toBe(false);
  // The mocked clock stands still, so the login and the reset event bring the dot back, not the
  // age of the mark.
  inst.receiveLogin();
  GameEventManager.event(GameEventType.EVERY_DAY_RESET);
  update({ planid: 2 });
  expect(inst.getData(5)!.isShowRedDot).toBe(true);
});

it('reports a target once when it is reached', () => {
  update({ planid: 60, selfInfo: rows({ 1: 0 }) });
  // Only the step from 0 to 1 is reported, not the repeated 1 or the claim. Row 2 arrives already
  // at 1, with no earlier state, and is not reported either.
  for (const status of [0, 1, 1, 2]) patch(rows({ 1: status }));
  patch(rows({ 2: 1 }));
  expect(reports).toEqual([['Kind 60', '1', '完成任务']]);
});

// Status 2 is claimed. Plan 101 needs both rows of its table, so row 1 alone keeps it visible. A
// fund is done when the rows it has received are claimed, but not while it has none. For plan 103,
// a record is ten times the row id, plus 1 for the paid reward.
it.each<[string, number, Record<number, number>, number[], boolean]>([
  ['a row that the server has not sent', 101, { 1: 2 }, [], true],
  ['everything claimed', 101, { 1: 2, 2: 2 }, [], false],
  ['a fund whose rows have not come', 102, {}, [], true],
  ['a fund with all that it has claimed', 102, { 1: 2 }, [], false],
  ['days with free rewards only', 103, {}, [10, 20], true],
  ['days with both rewards', 103, {}, [10, 11, 20, 21], false],
  ['a survey that was not taken', 105, {}, [], true],
])('hides an activity only when everything in it is done: %s', (_name, planid, states, selfRecord, isShown) => {
  update({ planid, selfInfo: { ...rows(states), selfRecord } });
  expect(inst.getData(5)!.isShow).toBe(isShown);
});

it('offers to bind a phone only on the platform that rewards it', () => {
  update({ planid: 104, selfInfo: {} });
  expect(inst.getData(5)!.isShow).toBe(false);
  Object.assign(ManageBasis.SdkProcess, { platform: PlatformType.Corvak_Android });
  update({ planid: 104, selfInfo: {} });
  expect(inst.getData(5)!.isShow).toBe(true);
});

it('reports each purchase when its own reply arrives, even if another purchase was refused', () => {
  update({ planid: 37, selfInfo: {} });
  // The length of `sent` after the call serves as the number of the request, by which a reply
  // finds its purchase. Both `sent` and `Requests` start empty in each test.
  const buy = (id: number, count: number) => (sendGetReward(5, id, '3:50:1', '3:10001:30', count), sent.length);
  const first = buy(1001, 1);
  const refused = buy(2001, 2);
  const third = buy(3003, 3);
  // An equal purchase is not sent again while the first one waits for its reply, so the count does
  // not grow.
  expect(buy(3003, 3)).toBe(third);
  Requests._received(CLAIM, first, 1, () => recvGetReward({}));
  // The refused purchase of two must be dropped here, or the next reply could report it in place
  // of the purchase of three, which costs 3 * 30 = 90.
  Requests._received(CLAIM, refused, 700, () => {});
  Requests._received(CLAIM, third, 1, () => recvGetReward({}));
  const paid = (num: number) => [{ type: 3, id: 10001, num, name: 'Gold', after_num: 7 }];
  expect(reports).toEqual(
    [1, 3].map((count) => [
      'Plan 37',
      'plan: 37',
      paid(30 * count),
      [{ type: 3, id: 50, num: count, name: 'Soul', after_num: 7 }],
    ]),
  );
});

it('shows the rewards of claimed rows', () => {
  const granted = (
    planid: number,
    awardIds: string,
    more: Init<Messages['ProtoActivity.ActivitySelfInfo']> = {},
    tempStr = {},
  ) => {
    update({ planid, selfInfo: more });
    shown.length = 0;
    patch({ awardIds, tempStr });
    return shown[0];
  };
  expect(granted(1, '1,2')).toEqual(['3:1:1', '3:2:1']);
  expect(granted(1, '1,2', {}, { rewards: '1_3:9:4' })).toEqual(['3:1:1', '3:9:4', '3:2:1']);
  expect(granted(1, '1', { gmRewards: { 1: { id: 1, rewards: '3:8:1' } } })).toEqual(['3:8:1']);
  expect(granted(70, '1', { replaceStr: ['70008'] })).toEqual([`3:${ItemId.SOUL_OF_BRANNOC}:10`]);
  // 10 is the free reward of row 1, and 21 is the paid reward of row 2.
  expect(granted(103, '10,21')).toEqual(['3:11:1', '3:22:1']);
  const digs = vi.fn();
  GameEventManager.on(GameEventType.ACTIVITY_TREASURE_UPDATE, null, digs);
  // The page of the treasure hunt shows dug-up prizes itself.
  expect([granted(55, '20001'), digs.mock.calls]).toEqual([['3:7:1'], []]);
  // 10101 has no row in `Shop`: no rewards are shown, and the event carries the id as `mapId`.
  expect([granted(55, '10101'), digs.mock.calls]).toEqual([undefined, [[{ mapId: 10101 }]]]);
});

// The expected results fit one rule: a record without known lines is appended, and one that
// overlaps them replaces as many lines at the end as it has itself. So `abcd` followed by `d`, `e`
// becomes `abde`, and sending `d`, `e` again changes nothing.
it.each([
  ['all lines', [['a'], ['a', 'b']], 'ab'],
  [
    'always the latest lines',
    [
      ['a', 'b'],
      ['b', 'c'],
      ['b', 'c'],
    ],
    'bc',
  ],
  [
    'the latest lines, after many new ones',
    [
      ['a', 'b'],
      ['c', 'd'],
      ['d', 'e'],
      ['d', 'e'],
    ],
    'abde',
  ],
  ['new lines only', [['a', 'b'], ['c'], [], ['d']], 'abcd'],
  ['single new lines, and all lines on request', [['a'], ['b'], ['a', 'b', 'c'], ['d']], 'abcd'],
])('lists each record line once if the server sends %s', (_what, records, known) => {
  const results = new ActivityResultInfo();
  for (const record of records) results.update(message('ProtoActivity.ActivityResultInfo', { record }));
  expect(results.aryRecord.join('')).toBe(known);
});

it('stores the latest results, with the place of the player or of his legion', () => {
  const resultInfo = { record: ['a', 'b'], payPlayers: [1], stoleRecord: ['old', 'new'] };
  update({ resultInfo });
  update({ resultInfo });
  expect(inst.getData(5)!.resultInfo).toMatchObject({
    aryRecord: ['a', 'b'],
    aryPlayers: [1],
    stoleRecord: ['new', 'old'],
  });
  ManageBasis.classes.LegionData = partOf({ inst: { legionID: 9 } });
  // Places follow the order of the ids, from 1. `>>> 0` turns a negative type into the unsigned
  // number that the message carries: -203 becomes 4294967093.
  const ranks = (type: number, ...uids: number[]) =>
    message('ProtoActivity.TemplateRanks', {
      type: type >>> 0,
      templateRank: uids.map((playerUid, i) => ({
        rank: i + 1,
        playerUid,
        serverId: i + 1,
        icon: 1001,
        headFrame: '2',
        param: 'Marcus:500',
      })),
    });
  // The limit of 1 shortens the list, but the player's own entry is still found at place 2, beyond
  // the limit.
  const players = new ActivityRankData().init(ranks(101, 5, UID, 9), 1);
  expect([players.aryRank.length, players.own]).toMatchObject([
    1,
    { rank: 2, strPlayerHead: '1001:2', aryParam: ['Marcus', '500'] },
  ]);
  // For this type the entry is matched by the legion's id, 9, and not by the player's, hence place
  // 3.
  expect(new ActivityRankData().init(ranks(-203, 5, UID, 9)).own?.rank).toBe(3);
  const withoutPlace = message('ProtoActivity.TemplateRanks', { own: { rank: 0 } });
  expect(new ActivityRankData().init(withoutPlace).own).toBe(null);
});

it('keeps the reminders for exchange offers after a restart of the client', () => {
  GameLocalStorage.setItem(REMINDERS, '3:12');
  // The store is cleared while the player id is 0. The reminders must still be there when the
  // first list arrives for the real id.
  CharData.m_playerUid = 0;
  inst.clearData();
  CharData.m_playerUid = UID;
  all();
  expect([isExchangeRecord(12), isExchangeRecord(1)]).toEqual([true, false]);
  setExchangeRecord(12, false);
  // The new list must not bring the removed reminder back from storage.
  all();
  expect(isExchangeRecord(12)).toBe(false);
});
