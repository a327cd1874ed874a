import { updateActivityBaseInfo } from '../../../src/activity/receivedActivities';
import { HOUR } from '../../../src/core/day';
import { ManageBasis } from '../../../src/core/ManageBasis';
import { PanelManageIdx } from '../../../src/core/PanelManageIdx';
import type { UiComponent } from '../../../src/engine/ui/UiComponent';
import { ActivityArrowLogic } from '../../../src/activity/ActivityArrowLogic';
import { ActivityBackMVLogic } from '../../../src/activity/ActivityBackMVLogic';
import { ActivityCultivateLogic } from '../../../src/activity/ActivityCultivateLogic';
import { ActivityGetBackLogic } from '../../../src/activity/ActivityGetBackLogic';
import { ActivityHeroCoupleData } from '../../../src/activity/ActivityHeroCoupleData';
import { ActivitySignLogic } from '../../../src/activity/ActivitySignLogic';
import { ActivityPrivilegeLogic } from '../../../src/activity/ActivityPrivilegeLogic';
import { ActivityRecruitSubLogic } from '../../../src/activity/ActivityRecruitSubLogic';
import { ActivityQALogic } from '../../../src/activity/quiz/ActivityQALogic';
import { timer } from '../../../src/engine/Timers';
import { ActivityLogic } from '../../../src/activity/ActivityLogic';
import { GodHeroLogic } from '../../../src/events/GodHeroLogic';
import { Legends } from '../../../src/events/godHeroRules';
import { BagData } from '../../../src/items/BagData';
import { decode } from '../../../src/proto/codec';
import { SysGameConfig } from '../../../src/core/SysGameConfig';
import { CharData } from '../../../src/player/CharData';
import { PlayerLogic } from '../../../src/player/PlayerLogic';
import { TASK_TYPE } from '../../../src/tasks/TASK_TYPE';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';
import { legion } from './legion';
import { chapter } from './tasks';
import { partOf } from '../../../src/core/testing/partOf';

interface Progress {
  /** Status, progress, goal and remaining number of each row (a task or an offer of the activity), by row id. */
  rows?: Record<number, [status: number, proc?: number, goal?: number, left?: number]>;
  counters?: Record<string, number>;
  records?: number[];
}

/** Activities that run beside the sample, so that the window has tabs. */
const OTHER_ACTIVITIES = { 7: {}, 14: {}, 21: {}, 22: {}, 31: {} };

/** Starts an activity with this progress of the player. */
export function startActivity(
  planid: number,
  progress: Progress = {},
  beside: Record<number, Progress> = OTHER_ACTIVITIES,
): { defaultActID: number } {
  const now = CharData.getCurServerTime();
  const ms = (time: number) => BigInt(Math.floor(time)) * 1000n;
  const tell = (plan: number, { rows = {}, counters = {}, records = [] }: Progress) =>
    updateActivityBaseInfo(
      {
        activityId: plan,
        planid: plan,
        defineId: 0,
        status: 1,
        isGm: false,
        worldLv: 20,
        index: 0,
        startTime: ms(now - 20 * HOUR),
        endTime: ms(now + 50 * HOUR),
        showTime: ms(now - 40 * HOUR),
        resultInfo: undefined,
        selfInfo: {
          detailInfos: Object.fromEntries(
            Object.entries(rows).map(([id, [status, proc = 0, goal = 0, leftnum = 0]]) => [
              id,
              { status, proc: String(proc), totalproc: String(goal), leftnum },
            ]),
          ),
          otherInfo: counters,
          selfRecord: records,
          gmRewards: {},
          replaceStr: [],
          tempStr: {},
        },
      },
      true,
    );
  heroes();
  ActivityLogic.inst.m_mapAcivity.clear();
  for (const [plan, other] of Object.entries(beside)) if (Number(plan) !== planid) tell(Number(plan), other);
  tell(planid, progress);
  return { defaultActID: planid };
}

const exchange = () =>
  startActivity(22, { rows: { 1: [0, 0, 0, 8], 2: [0, 0, 0, 5], 3: [2, 0, 0, 0], 4: [0, 0, 0, 3] } });

function signIn(signed: boolean): { defaultActID: number } {
  const sample = startActivity(7);
  ActivitySignLogic.recvGetSignInfo({
    whetherSignIn: signed ? 1 : 0,
    addUpSignInCount: 10n,
    rewardId: 3,
    rechargeState: 0,
  });
  return sample;
}

function getBack(): { defaultActID: number } {
  const sample = startActivity(14);
  ActivityGetBackLogic.recvGetBackInfo({
    resourceRecovery: [
      { functionId: 30200, resources: '3:10002:9000,3:10003:9001', state: 1 },
      { functionId: 50100, resources: '3:10021:1000,3:20077:5', state: 0 },
      { functionId: 70200, resources: '3:20078:3,3:10002:5000', state: 2 },
    ],
    rate: 0.1,
  });
  return sample;
}

const many = (first: number, statuses: number[], goal = 1) =>
  Object.fromEntries(
    statuses.map((status, at) => [
      first + at,
      [status, status ? goal : 0, goal, 1] as [number, number, number, number],
    ]),
  );

/** Rows with these goals for the same points: the first reward is claimed, others can be claimed if their goal is reached. */
const goalsAt = (points: number, first: number, goals: number[]) =>
  Object.fromEntries(
    goals.map((goal, at) => {
      const status = Number(points >= goal);
      return [first + at, [at ? status : 2, points, goal, 1] as [number, number, number, number]];
    }),
  );

function recruitPasses(): { defaultActID: number } {
  const sample = startActivity(67);
  const pass = (type: number, open: number, receive: number) => ({
    type,
    open,
    receive,
    surplusDay: 12,
    invalidTime: open ? BigInt(Math.floor(CharData.time + 12 * 24 * HOUR)) * 1000n : 0n,
  });
  ActivityRecruitSubLogic.intRecruitSubInfo([pass(1, 1, 0), pass(2, 0, 0)]);
  return sample;
}

function privileges(): { defaultActID: number } {
  const sample = startActivity(63);
  Object.assign(ActivityPrivilegeLogic.inst.m_data, { open: 0, stateRYTX: 0 });
  return sample;
}

function steadyHands(): { defaultActID: number } {
  const sample = startActivity(16);
  PlayerLogic.accumulateDt[3] = 170;
  const cultivateInfos = {
    '1:1': { buy: false, gt: 0n, award: '111111' },
    '1:2': { buy: true, gt: 0n, award: '000000' },
    '2:1': { buy: false, gt: 0n, award: '000000' },
  };
  ActivityCultivateLogic.clearData();
  ActivityCultivateLogic.recvCultivateGetResp({ cultivateInfos });
  return sample;
}

function gettingStronger(page: number): { defaultActID: number; tab: number } {
  const sample = startActivity(15);
  CharData.LineUp = { rewardId: 32, recommend: { 1: 1 }, pass: { 1: true, 2: true } };
  return { ...sample, tab: page };
}

function returned(): { defaultActID: number } {
  const sample = startActivity(77);
  ActivityBackMVLogic.recvGetBackMVInfo({
    type: 1,
    rebateStatus: '0,0',
    money: 328,
    days: 4,
    addMoney: 656,
    rewards: '',
  });
  return sample;
}

function fortuneCards(): void {
  for (const [id, count] of [20108, 20109, 20110, 20111, 20112, 20113].map((one, at) => [one, at + 1]))
    BagData.inst.updateItem(
      Object.assign(decode('ProtoItem.ItemInfo', new Uint8Array()), { itemId: id, num: BigInt(count) }),
    );
}

function archery(): void {
  startActivity(50);
  Object.assign(ActivityArrowLogic.shootData, {
    windType: 2,
    disType: 0,
    moveType: 0,
    score: 160,
    getRwd: 1,
    freshTime: 7,
    result: 8,
    useTime: 2300,
    offX: 18,
    offY: -9,
  });
}

/** The activity "Feast of the Realm", whose window opens at the section with the id `section`. */
function festival(section: number): { tab: number; defaultActID: number } {
  const parts: Record<number, Progress> = {
    41: { rows: { 3: [0, 4, 10], 5: [1, 10, 10], 9: [0, 2, 10], 12: [0, 0, 10], 15: [0, 7, 10] } },
    42: { rows: many(1, [2, 0, 0, 0, 0, 0, 0]) },
    43: { rows: { 1: [0, 0, 5, 5], 2: [0, 0, 3, 2], 3: [0, 0, 20, 20], 4: [2, 0, 5, 0], 5: [0, 0, 1, 1] } },
    44: { rows: Object.fromEntries([11, 12, 13, 21, 22, 23, 31, 41].map((id) => [id, [0, 0, 0, 1]])) },
    45: {},
    46: { counters: { tempId: 1, every: 1, perfect: 0, refTime: 3 } },
    34: {},
  };
  startActivity(40, {}, parts);
  fortuneCards();
  return { tab: 40, defaultActID: section };
}

function couples(): { tab: number } {
  const sample = windowSample(51);
  ActivityHeroCoupleData.inst.setData({
    lol: { 101: '1001' },
    mission: [
      { id: 1, reachNum: 10, state: 1 },
      { id: 3, reachNum: 5, state: 0 },
    ],
    score: 60,
    boxid: [1],
    extraReward: [102],
  } as never);
  return sample;
}

/** The activity with missions for the days before a new season (a contest of four servers). */
const seasonSoon = (rows: Progress['rows']) => windowSample(83, { rows });

/**
 * The activity "Trials of War" while the event with the id `event` is running, or after its last event if `event` is 0.
 */
function battlefield(event: number, progress: Progress = {}): { tab: number } {
  legion();
  const sample = windowSample(101, {}, event ? { [event]: progress } : {});
  const collection = ActivityLogic.inst.getData(101)!;
  collection.startTime -= (event ? event - 102 : 5) * 48 * HOUR;
  const places = [6, 5].map((uid, at) => ({ playerUID: uid, aryParam: [String(420 - 90 * at)] }));
  for (const define of [244, 245])
    collection.resultInfo.mapResultRecord.set(define, { aryRank: partOf(places), mapOtherInfo: { warScore: 330 } });
  return sample;
}

/** Sample for an activity with its own window. The window finds the activity by the field `tab`. */
const windowSample = (plan: number, progress?: Progress, beside?: Record<number, Progress>) => ({
  tab: startActivity(plan, progress, beside).defaultActID,
});

export const legionRank = () =>
  windowSample(48, {
    rows: { ...goalsAt(6200, 1, [2000, 5000, 9000, 15000]), ...goalsAt(320, 11, [100, 250, 450, 700]) },
  });

/**
 * Calls `tell` every 500 ms, for windows that request their data when they open: `tell` sends the answer. A new sample
 * stops the calls of the one before.
 */
function sendRepeatedly(tell: () => void): void {
  timer.clearAll(sendRepeatedly);
  timer.loop(500, sendRepeatedly, tell);
}

/** Switches a window that always opens on its first page to another page of its controller `controller`. */
const turnPage = (panel: PanelManageIdx, page: number, controller = 'c_type') =>
  sendRepeatedly(() => {
    const shown = ManageBasis.PanelManage.getPanelById(panel, false) as { view: UiComponent } | null;
    shown?.view.setPage(controller, page);
  });

/** Sample of the quiz. Its window forgets data that arrives before it opens, so the data is sent repeatedly. */
function quiz(isRevealed: boolean): void {
  startActivity(52);
  const { playerUid } = CharData;
  const at = (uid: number, name: string, defId: number, pos: string) => ({ playerUid: uid, name, defId, pos });
  const players = [
    at(playerUid, 'You', 1001, '-0.2,-0.2'),
    at(2, 'Ragnhild', 1009, '0.2,-0.1'),
    at(3, 'Brannoc', 1008, '-0.3,0.3'),
    at(4, 'Tsukiko', 1012, '0.3,0.2'),
  ];
  const ranks = [
    { playerUid: 2n, name: 'Ragnhild', defId: 1009, point: 30, factionId: 0 },
    { playerUid: BigInt(playerUid), name: 'You', defId: 1001, point: 20, factionId: 0 },
  ];
  sendRepeatedly(() => {
    const now = BigInt(Math.floor(CharData.getCurServerTime()));
    ActivityQALogic.recvEnterResp({ players } as never);
    ActivityQALogic.recvRankResp({ ranks, rank: 2, point: 20, type: 1 });
    const qdt = isRevealed ? [now - 15n, now] : [now];
    ActivityQALogic.recvStateSysResp({ questInfo: { qdt, id: 1, index: 3, answers: [2, 0, 1, 3] } });
  });
}

export const panels: PanelSamples = {
  ACTIVITY_OPENING: () => {
    startActivity(33);
    return { ActivityNowID: 13701, ActivityStartTime: CharData.getCurServerTime() - HOUR };
  },
  'ACTIVITY_OPENING.escorts': () => ({ ActivityNowID: 601801, ActivityStartTime: CharData.time - 600 }),
  'ACTIVITY_OPENING.legends': () => {
    startActivity(106);
    const godHeroInfo = [6001, 6002, 6003].map((elementId, index) => ({
      elementId,
      godHeroName: ['Rashad', 'Tsehay', 'Ryong'][index],
      godHeroCoordinateStr: `${60 + 40 * index}_120`,
      godHeroTime: 0n,
      godHeroState: [7340, 10_000, 0][index],
      receivePlayerUids: [],
    }));
    sendRepeatedly(() => GodHeroLogic.recvHeroAttackResetResp({ godHeroType: Legends.WEEKLY, godHeroInfo }));
    return { ActivityNowID: 11801, ActivityStartTime: CharData.time - HOUR };
  },
  'ACTIVITY_OPENING.boxes': () => {
    const openers = [
      [2n],
      [BigInt(CharData.playerUid)],
      Array.from({ length: 20 }, (_, index) => BigInt(index + 900)),
      [],
    ];
    GodHeroLogic.GodBox = openers.map((receivePlayerUids, index) => ({
      elementId: 3202,
      godHeroName: 'Silver Coffer',
      godHeroCoordinateStr: `${60 + 40 * index}_120`,
      godHeroTime: BigInt(1000 * Math.floor(CharData.time)),
      godHeroState: 1,
      receivePlayerUids,
    }));
    return { ActivityNowID: 9250002 };
  },
  ACTIVITY_PAY_FIRST: () => windowSample(17, { rows: { 1: [1, 12, 6], 2: [0, 12, 30], 3: [0, 12, 98] } }),
  ACTIVITY_ONLINE_REWARD: () => {
    const since = Math.floor(CharData.getCurServerTime()) - 400;
    return windowSample(18, { rows: many(1, [2, 0, 0, 0, 0]), counters: { onlineTime: since, curValue: 0 } });
  },
  ACTIVITY_THREE_DAY_TARGET: () =>
    windowSample(19, {
      rows: {
        ...many(11001, [2, 1, 0, 0, 0], 8),
        ...many(12001, [0, 0, 1, 0, 0], 3),
        ...many(13001, [0, 2, 0]),
        ...many(90001, [1, 0, 0, 0, 0]),
      },
      counters: { doneNum: 7 },
    }),
  'ACTIVITY_THREE_DAY_TARGET.shop': () => {
    const sample = windowSample(19, { rows: { ...many(13001, [0, 2, 0]), ...many(90001, [1, 0, 0, 0, 0]) } });
    return { ...sample, param: '3:20078' };
  },
  ACTIVITY_THREE_DAY_TARGET_DROP: chapter,
  ACTIVITY_RECRUIT_GIFT: () => {
    const cards = many(4001, [2, 2, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
    startActivity(32, { rows: cards });
    ActivityLogic.inst.getData(32)!.aryGMReplace = ['70008'];
  },
  ACTIVITY_PRIVILEGE_MB: () => {},
  ACTIVITY_CROSS_SERVER_TASK: () => seasonSoon({ 15001: [2], 15002: [2], 25001: [1], 25002: [0] }),
  'ACTIVITY_CROSS_SERVER_TASK.missions': () =>
    seasonSoon({ 11001: [2, 10, 10], 11002: [1, 10, 10], 11003: [0, 12, 20], 11004: [0, 0, 6] }),
  'ACTIVITY_CROSS_SERVER_TASK.shop': () => seasonSoon({ 14001: [0], 14002: [2], 14003: [1] }),
  ACTIVITY_AWAKE: () =>
    windowSample(100, {
      rows: {
        11101: [2, 20, 20],
        11102: [1, 20, 20],
        11103: [0, 34, 60],
        11104: [0, 20, 60],
        ...many(11201, [0, 0, 1, 0], 100),
        ...many(12101, [0, 0], 10),
        ...many(13101, [0, 0, 0], 300),
        20001: [2, 60, 60],
        20002: [1, 140, 140],
        20003: [0, 180, 240],
        20004: [0, 180, 340],
        20005: [0, 180, 460],
      },
      counters: { score: 180 },
    }),
  ACTIVITY_BATTLEFIELD_COLLECTION: () => battlefield(102, { rows: many(1, [2, 2, 1, 0, 0, 0, 0, 0, 0], 6) }),
  'ACTIVITY_BATTLEFIELD_COLLECTION.legions': () => battlefield(103, { rows: { 1: [2, 310, 100], 2: [1, 310, 250] } }),
  'ACTIVITY_BATTLEFIELD_COLLECTION.over': () => battlefield(0),
  ACTIVITY_MAGIC_ARMY_ATTACK_CITY: () => windowSample(105),
  ACTIVITY_RWDPRETIP: () => ({
    param: JSON.stringify({ rwds: ['3:70001:5', '3:20124:1', '3:20078:5', '3:10001:60', '3:20122:2'] }),
  }),
  ACTIVITY_MERGE_SERVER: () =>
    windowSample(84, {}, { 85: {}, 86: {}, 87: { rows: many(1, [1, 0, 0]) }, 88: { rows: { 1: [0, 0, 60] } } }),
  ACTIVITY_CS_PAY_ONE_DAY: () => windowSample(87, { rows: { 1: [2, 6, 6], 2: [1, 30, 30], 3: [0, 36, 98] } }),
  ACTIVITY_PAY_EVERYDAY_DIALOG: () => windowSample(88, { rows: { 3: [0, 0, 6] } }),
  ACTIVITY_LIMITED_TIME_SIGN: () => windowSample(20, { rows: many(1, [0, 0, 0, 0, 0, 0, 0]) }),
  ACTIVITY_LIMITED_TIME_SIGN_TIP: () => windowSample(20),
  ACTIVITY_WARORDER: () =>
    windowSample(24, {
      rows: Object.fromEntries([5, 3, 10, 5, 10, 2].map((left, at) => [at + 1, [0, 0, 0, left]])),
      counters: { level: 9, exp: 20, isBuy: 0 },
      records: [10, 20],
    }),
  'ACTIVITY_WARORDER.offers': () => ({ ...windowSample(24, { counters: { level: 30, isBuy: 0 } }), param: '2' }),
  'ACTIVITY_WARORDER.shop': () => ({
    ...windowSample(24, {
      rows: Object.fromEntries([5, 3, 0, 5, 10, 2].map((left, at) => [at + 1, [0, 0, 0, left]])),
      counters: { level: 9, exp: 20, isBuy: 0 },
    }),
    param: '1',
  }),
  ACTIVITY_HERO_COUPLE: couples,
  'ACTIVITY_HERO_COUPLE.deeds': () => {
    turnPage(PanelManageIdx.ACTIVITY_HERO_COUPLE, 2);
    return couples();
  },
  ACTIVITY_CITY_GLORY: () =>
    windowSample(25, {
      rows: {
        ...many(101, [2, 1, 0, 0, 0, 0], 3),
        ...many(201, [1, 0, 0, 0, 0, 0], 15),
        ...many(301, [0, 0, 0, 0], 2),
        901: [1, 30, 20],
        902: [0, 30, 50],
        903: [0, 30, 80],
        904: [0, 30, 110],
        905: [0, 30, 150],
      },
    }),
  'ACTIVITY_CITY_GLORY.conquests': () => {
    turnPage(PanelManageIdx.ACTIVITY_CITY_GLORY, 2);
    return windowSample(25, {
      rows: { ...many(201, [1, 0, 0, 0, 0, 0], 15), ...many(301, [0, 0, 0, 0], 2), 901: [1, 30, 20] },
    });
  },
  ACTIVITY_QA: () => quiz(false),
  'ACTIVITY_QA.revealed': () => quiz(true),
  ACTIVITY_QARESULT: () => {
    const ranks = ['Ragnhild', 'Brannoc', 'Tsukiko'].map((name, at) => ({
      playerUid: BigInt(at + 2),
      name,
      defId: 1009,
      point: 60 - 10 * at,
      factionId: 0,
    }));
    ActivityQALogic.recvRankResp({ ranks, rank: 4, point: 20, type: 0 });
  },
  'ACTIVITY_LEGION_RANK.points': () => {
    turnPage(PanelManageIdx.ACTIVITY_LEGION_RANK, 1, 'c_tab');
    return legionRank();
  },
  ACTIVITY_BATTLEFIELD_RANK: () => {
    legion();
    const sample = windowSample(49);
    const scores = ActivityLogic.inst.getData(49)!.resultInfo.mapFactionScore;
    [6, 5, 7].forEach((factionId, i) => scores.set(factionId, { factionId, score: 1480 - 260 * i, ts: i }));
    return sample;
  },
  ACTIVITY_CHOOSE_GIFT: () => windowSample(55, { rows: many(1, [0, 0, 1]) }),
  ACTIVITY_GATHER_HERO: () =>
    windowSample(56, {
      rows: Object.fromEntries([1, 2, 3, 4, 5, 6, 7, 8, 9].map((id) => [id, [0, 0, 0, id === 2 ? 0 : 2]])),
    }),
  HERO_SHARE_BUY: () => {
    startActivity(56, { rows: { 1: [0, 0, 0, 2] } });
    return { id: 1001, isMax: true, activity: true, activityId: 56, gatherHeroId: 1 };
  },
  ACTIVITY_DIAOCHA: () => windowSample(57),
  ACTIVITY_TREASURE_TASK: () => {
    startActivity(76, { rows: { ...many(20001, [1, 0, 0, 2, 0], 10), ...many(20101, [0, 1, 0]) } });
    return { activityId: 76, type: 1 };
  },
  'ACTIVITY_TREASURE_TASK.shop': () => {
    startActivity(76, { rows: { ...many(20001, [1, 0, 0, 2, 0], 10), ...many(20101, [0, 1, 0]) } });
    return { activityId: 76, type: 2 };
  },
  ACTIVITY_TREASURE_BEST: () => {
    startActivity(76, { rows: { 10103: [2, 101, 1] } });
    return { activityId: 76, type: 1 };
  },
  ACTIVITY_PAY_DISCOUNT_TIPS: () => void startActivity(65),
  ACTIVITY_ARROW: () => {
    archery();
  },
  ARROW_RESULT: () => {
    archery();
  },
  ARROW_RANK: () => {
    archery();
    const archer = (name: string, score: number, icon: number) => ({ param: `${name}:${score}:${score * 40}`, icon });
    ActivityArrowLogic.rankDataArr = [
      archer('Ragnhild', 96, 1009),
      archer('Tsukiko', 91, 1012),
      archer('Brannoc', 84, 1102),
    ] as never;
  },
  ACTIVITY_HOLIDAY: () => festival(42),
  'ACTIVITY_HOLIDAY.deeds': () => festival(41),
  'ACTIVITY_HOLIDAY.trade': () => festival(43),
  'ACTIVITY_HOLIDAY.stalls': () => festival(44),
  'ACTIVITY_HOLIDAY.help': () => festival(45),
  ACTIVITY_HOLIDAY_GAME_CARD: () => {
    festival(46);
    return { tab: 46 };
  },
  ACTIVITY_HOLIDAY_COINDROP_MENU: () => windowSample(34),
  ACTIVITY_HOLIDAY_COINDROP: () => windowSample(34),
  ACTIVITY_GOOD_FORTUNE: () => windowSample(38),
  ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE: () => {
    fortuneCards();
    return windowSample(35);
  },
  ACTIVITY_GOOD_FORTUNE_FIVE_REWARD: () => {},
  ACTIVITY_COPY_CARD: () => {
    fortuneCards();
    const heroinfos = [1001, 1008, 1009, 1016, 1023].map((defId) => ({ defId }));
    return { ...windowSample(36), uid: 5, heroinfos };
  },
  WELFATE_OBTAIN_DOUBLEITEM: () => ({
    item: ['3:10002:4000'],
    Showitem: ['3:10001:20', '3:20078:3', '3:10001:30'],
    type: 1,
    tab: 1,
  }),
  ACTIVITY_WARORDER_BUY: () => windowSample(24, { counters: { level: 9, isBuy: 1, buyLv: 2 } }),
  ACTIVITY_WARORDER_TIP: () => windowSample(24),
  'TASK_DLG.warOrder': () => {
    startActivity(23, { counters: { level: 7, exp: 60, isBuy: 0 }, records: [10, 20, 30, 40] });
    return { taskType: TASK_TYPE.WARORDER };
  },
  'TASK_DLG.warOrderOffers': () => {
    startActivity(23, { counters: { level: 7, exp: 60, isBuy: 0 } });
    return { taskType: TASK_TYPE.WARORDER, tab2: 1 };
  },
  'ACTIVITY.steadyHands': steadyHands,
  'ACTIVITY.treasure': () => {
    const dug = { 10103: 3, 10107: 7, 10108: 1, 10201: 205 };
    const rows = Object.fromEntries(
      Object.entries(dug).map(([spot, at]) => [spot, [2, at < 100 ? 100 + at : at, 1] as [number, number, number]]),
    );
    return startActivity(76, { rows, counters: { floor: 1 } });
  },
  'WELFARE.stronger': () => gettingStronger(1),
  'WELFARE.strongerThan': () => gettingStronger(3),
  'WELFARE.returned': returned,
  'ACTIVITY.halfPrice': () =>
    startActivity(60, {
      rows: { 1: [2], 11: [1, 120, 100], 12: [0, 120, 300], 13: [0, 120, 600] },
      counters: { payNum: 300 },
    }),
  'ACTIVITY.fund': () =>
    startActivity(61, {
      rows: { 10: [2, 10, 10], 15: [1, 15, 15], 20: [0, 18, 20], 25: [0, 18, 25] },
      counters: { fund2: 1, globalfund208: 214 },
    }),
  'ACTIVITY.packs': () =>
    startActivity(62, {
      rows: { ...many(11001, [0, 1, 0, 2]), ...many(12001, [0, 0, 0]), ...many(13001, [1, 0, 0], 20) },
      counters: { refTime: CharData.time + 27_800, weekRef: CharData.time + 287_000 },
    }),
  'WELFARE.privileges': privileges,
  'WELFARE.fifteenDays': () =>
    startActivity(64, { rows: { ...many(1, [2, 2, 1, ...Array(12).fill(0)]) }, counters: { buyId: 3, buyTime: 0 } }),
  'ACTIVITY.discounts': () => {
    CharData.m_aryBaseAttr[SysGameConfig.PLAYER_ATTR_VIPEXP] = 60;
    return startActivity(65, { rows: many(1, [2, 1, 0, 0]) });
  },
  'WELFARE.recruitPasses': recruitPasses,
  'WELFARE.dailyGift': () => startActivity(68),
  'ACTIVITY.fourDays': () => startActivity(69, { rows: { 2: [1, 60, 60], 5: [2], 6: [1], 7: [0], 8: [0] } }),
  'ACTIVITY.armoury': () => startActivity(70, { rows: many(1, [0, 0, 0]) }),
  'ACTIVITY.today': () => startActivity(71, { rows: { 1: [1, 6, 6], 2: [0, 12, 30], 3: [0, 12, 98] } }),
  'ACTIVITY.tiers': () =>
    startActivity(72, { rows: { 1: [2, 30, 30], 2: [0, 42, 98], 3: [0, 42, 198], 4: [0, 42, 328], 5: [0, 42, 648] } }),
  'ACTIVITY.thanks': () => startActivity(73, { counters: { curNum: 1 } }),
  'ACTIVITY.points': () =>
    startActivity(74, {
      rows: {
        11: [0, 0, 0, 5],
        12: [0, 0, 0, 2],
        13: [0, 0, 0, 0],
        14: [0, 0, 0, 5],
        15: [0, 0, 0, 5],
        16: [0, 0, 0, 5],
      },
      counters: { value: 260 },
    }),
  'ACTIVITY.everyDay': () => startActivity(75, { rows: { 3: [1, 6, 6] } }),
  WELFARE: () => signIn(false),
  'WELFARE.signIn': () => signIn(false),
  'WELFARE.signed': () => signIn(true),
  'WELFARE.getBack': getBack,
  'ACTIVITY.payments': () => startActivity(26, { rows: { 1: [2, 6, 6], 2: [1, 30, 30], 3: [0, 42, 98] } }),
  ACTIVITY_EXCHANGE_VALUE: () => {
    startActivity(22, { rows: { 2: [0, 0, 0, 5] } });
    for (const resource of [10002, 10003]) CharData.m_aryBaseAttr[resource] = 900_000;
    return { activityId: 22, temID: 2 };
  },
  ACTIVITY: exchange,
  'ACTIVITY.exchange': exchange,
  'WELFARE.days': () => startActivity(31, { counters: { proc: 4, isBuy: 0 }, records: [10, 20] }),
  'WELFARE.daysBought': () => startActivity(31, { counters: { proc: 9, isBuy: 1 }, records: [10, 20, 11, 21, 31] }),
  'ACTIVITY.targets': () => startActivity(21, { rows: { 1: [2, 5, 5], 2: [1, 6, 6], 3: [0, 6, 8], 4: [0, 6, 10] } }),
};
