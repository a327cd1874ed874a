/*
 * Tests the course of a battle through `CampaginLogic`, from the request over the setup to the
 * rewards, without a real screen or server. A fake screen writes its calls into `happened`, a fake
 * socket writes requests into `sent`, and replies go straight to the `recv` methods.
 * `CampaginLogic` keeps its state in static fields, so `beforeEach` resets them and `afterEach`
 * removes its listeners. The order of the entries in `happened` is part of what is checked.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { BattleType } from '../core/BattleType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { HeadlessPlatform } from '../engine/platform/HeadlessPlatform';
import { usePlatform } from '../engine/Platform';
import { decode, encode } from '../proto/codec';
import { Proto, requestName, type RequestName } from '../proto/Proto';
import { CampaginLogic, type BattleScreen, type RewardsReply } from './CampaginLogic';
import type { SetupMessage } from './battleSetup';
import { BattleConfig } from './sim/BattleConfig';
import { BattleData } from './sim/BattleData';
import { BattleTemplate } from './sim/BattleTemplate';
import { runBattle, useTables } from './sim/runBattle';
import { BattleState } from './sim/states';
import type { BattleSetup } from './sim/types';
import { battleTables, sampleSetup } from './testing/sampleBattle';

const REPORT = Proto.API.ProtoCampaign_CampaignBattleCallBackReq;

let happened: string[];
let sent: { name: RequestName; body: Record<string, unknown> }[];
let inBattle: boolean;
let platform: HeadlessPlatform;

const screen: BattleScreen = {
  starWait: (code) => happened.push(`wait ${requestName(code)}`),
  stopWait: (code) => happened.push(`stop waiting ${requestName(code)}`),
  options: () => ({ figures: 3 }),
  showScene(_battle, shown) {
    // Must be set before `shown`, which asks `scene()` for the scene at once and would otherwise
    // find none to begin the battle in.
    inBattle = true;
    shown();
  },
  scene: () =>
    inBattle
      ? {
          battleData: CampaginLogic.battleData!,
          battleinit: (battle) => happened.push(`battle of kind ${battle.playType}`),
          // The flag is `CampaginLogic.jump`: 'end false' for a battle on the screen, 'end true'
          // for a hidden one.
          battleEndServerResp: (decoded) => happened.push(`end ${decoded}`),
          closeBattle: () => {
            happened.push('closed');
            inBattle = false;
          },
        }
      : undefined,
  editBattle: () => happened.push('edit'),
  watchBattle: () => happened.push('watch'),
};

/**
 * Encodes and decodes the setup, so that the tests pass on what the codec delivers for a message.
 * Values in `setup` override those of the sample.
 */
const message = (setup: Partial<BattleSetup>): SetupMessage =>
  decode(
    'ProtoCampaign.CampaignBatValidResp',
    encode('ProtoCampaign.CampaignBatValidResp', { ...sampleSetup({ seed: 3, heroes: 2, troops: false }), ...setup }),
  );
const rewards = (type: number): RewardsReply =>
  decode('ProtoCampaign.CampaignBattleCallBackResp', encode('ProtoCampaign.CampaignBattleCallBackResp', { type }));

beforeEach(() => {
  platform = new HeadlessPlatform();
  // `clearData` sets the time of the last request to 0. With a clock below two seconds, the first
  // request of a test would be refused as too soon.
  platform.time += 60_000;
  usePlatform(platform);
  useTables(battleTables());
  happened = [];
  sent = [];
  inBattle = false;
  ManageBasis.GameSocket = {
    // `push` returns the new length, so the comparison makes this true for every message, as if it
    // had been sent.
    sendMsg: (code: number, body: Record<string, unknown>) => sent.push({ name: requestName(code)!, body }) > 0,
    canSend: () => true,
    isCaughtUp: true,
  } as never;
  CampaginLogic.clearData();
  // `clearData` keeps the battle, so it is removed separately.
  CampaginLogic.battleData = undefined;
  CampaginLogic.init(screen);
  // Only these two types write a 'rewards' entry. Types without a hook, such as 108, show just the
  // calls to the screen.
  for (const type of [BattleType.COMBAT_TYPE_ZX, BattleType.COMBAT_TYPE_JJC])
    CampaginLogic.onResult(type, () => happened.push(`rewards ${type}`));
});
afterEach(() => GameEventManager.offAllCaller(CampaginLogic));

it('limits how often battles can be requested, except for battles that are not shown', () => {
  CampaginLogic.reqBattleInfo(100, 1);
  CampaginLogic.reqBattleInfo(100, 2);
  CampaginLogic.reqBattleInfo(108, 3, '', true);
  platform.time += 3000;
  CampaginLogic.reqBattleInfo(100, 4);
  // Request 2 comes 0 seconds after request 1 and is dropped. Request 3 has `jump` and skips the
  // limit, but restarts the interval. Request 4 comes 3 seconds later, above the limit of 2.
  expect(sent.map(({ body }) => body.instId)).toEqual([1, 3, 4]);
});

// The columns are the name, the changed setup values, `guide` and the expected steps. Type 0
// depends on `guide`, 501 is only watched, and 209 returns before a scene is opened.
it.each<[string, Partial<BattleSetup>, boolean, string[]]>([
  ['a fight', { type: 100 }, false, ['battle of kind 1']],
  ['the tutorial', { type: 0 }, true, ['battle of kind 2']],
  ['the editor', { type: 0 }, false, ['edit']],
  ['sparring', { type: 501 }, false, ['watch', 'battle of kind 3']],
  ['the tower shows nothing', { type: 209 }, false, []],
])('starts %s', (_name, setup, guide, steps) => {
  CampaginLogic.guide = guide;
  CampaginLogic.recvBattleInfo(message(setup));
  // The first entry is the end of the wait for the setup, which every case has.
  expect(happened.slice(1)).toEqual(steps);
  // The flag applies to one setup only. If it stayed true, the next setup without a type would
  // start as a tutorial.
  expect(CampaginLogic.guide).toBe(false);
});

it('reports a battle, passes its rewards to the game mode and ends it', () => {
  CampaginLogic.recvBattleInfo(message({ type: 100 }));
  CampaginLogic.reqBattleRewards(100, 1, 3, 'result');
  CampaginLogic.recvBattleRewards(rewards(100));
  expect(sent.map(({ body }) => body)).toEqual([{ type: 100, instId: 1, star: 3, validStr: 'result' }]);
  // Skips the end of the wait and the start of the battle. The hook of the game mode must run
  // before the scene is told about the end.
  expect(happened.slice(2)).toEqual(['rewards 100', 'end false']);
  expect(CampaginLogic.battleData!.rewardGet).toBe(true);
});

it('ignores only the rewards of the battle that was left, even if they arrive after reconnecting', () => {
  // Leaving the battle stores 100 in `escape` and keeps no report for sending again.
  CampaginLogic.reqBattleRewards(100, 1, 0, '', true);
  // The error -1 means a lost connection, so `escape` stays. A refusal would clear it, and the
  // next rewards would be shown.
  GameEventManager.event(GameEventType.REQUEST_FAILED, [REPORT, -1]);
  // Rewards of another type leave `escape` alone. These are kept in `resultResp`, because no arena
  // battle is waiting for them.
  CampaginLogic.recvBattleRewards(rewards(BattleType.COMBAT_TYPE_JJC));
  CampaginLogic.recvBattleRewards(rewards(100));
  // The first reply used up `escape`, so this second one of the same type is shown.
  CampaginLogic.recvBattleRewards(rewards(100));
  expect(happened).toEqual(['rewards 100']);
});

it.each([
  ['before', true],
  ['after', false],
])('shows an arena result that arrives %s the end of the battle, and never an older one', (_when, early) => {
  const type = BattleType.COMBAT_TYPE_JJC;
  // Plays the part of a result left from an earlier battle. Requesting a new arena battle must
  // discard it.
  CampaginLogic.resultResp = rewards(type);
  CampaginLogic.reqBattleInfo(type, 5);
  CampaginLogic.recvBattleInfo(message({ type }));
  happened = [];
  if (early) CampaginLogic.recvBattleRewards(rewards(type));
  expect(happened).toEqual([]);
  // Sends no report for this type. It either shows the rewards kept so far or notes that the
  // battle waits for them.
  CampaginLogic.reqBattleRewards(type, 5, 3, 'result');
  if (!early) CampaginLogic.recvBattleRewards(rewards(type));
  expect(happened).toEqual(['rewards 203', 'end false']);
  // The one request is that for the setup.
  expect([sent.length, CampaginLogic.resultResp]).toEqual([1, undefined]);
});

it.each([
  ['its own', '', 'sample-3'],
  ["the server's", '2|9|||||||0||', 'sample-3'],
  ["the server's unidentified", '2|9|||||||0||', ''],
])('computes a battle without showing it and reports %s result', (_whose, battleStr, mask) => {
  const setup = sampleSetup({ seed: 3, heroes: 2, troops: false, type: 108 });
  CampaginLogic.reqBattleInfo(108, 1, '', true);
  CampaginLogic.recvBattleInfo(message(setup));
  // Has a different `mask`, so it must be ignored. If it were accepted, the report below would
  // contain '1|'.
  CampaginLogic.recvBattleResult({ mask: 'another battle', battleStr: '1|' });
  CampaginLogic.recvBattleResult({ mask, battleStr });
  // An empty `battleStr` makes the client compute the battle, and a separate run of the same setup
  // must give the same text. The stars are its first character: '2|9|...' gives 2.
  const validStr = battleStr || runBattle(setup, battleTables()).result;
  expect(sent[1].body).toEqual({ type: 108, instId: 1, star: Number(validStr[0]), validStr });
  happened = [];
  CampaginLogic.recvBattleRewards(rewards(108));
  expect(happened).toEqual(['stop waiting ProtoCampaign_CampaignBattleCallBackReq', 'end true']);
  // A hidden battle leaves `jump` set. The next battle requested by this way must be shown again.
  CampaginLogic.instBattleReq(1, 2, true);
  expect(CampaginLogic.jump).toBe(false);
});

it('uses tables that the server has sent since the last battle', () => {
  const tables = BattleTemplate.TemplateReader;
  const morale = BattleConfig.MoralePerAtk;
  BattleTemplate.TemplateReader = {
    getTemplateById: (table, id) => tables.getTemplateById(table, id),
    getTemplateArray: (table, filter) =>
      table === BattleTemplate.TABLES.BASEDATA
        ? [{ name: 'atk_moraleInc', score: morale + 5 }]
        : tables.getTemplateArray(table, filter),
  };
  // Starting a battle reads the constants again, so the raised morale must apply without a
  // restart.
  CampaginLogic.recvBattleInfo(message({ type: 100 }));
  expect(BattleConfig.MoralePerAtk).toBe(morale + 5);
});

it('closes the battle when the server refuses the report', () => {
  CampaginLogic.recvBattleInfo(message({ type: 100 }));
  CampaginLogic.reqBattleRewards(100, 1, 3, 'result');
  // Any error other than the one for a lost connection counts as a refusal: no rewards will
  // follow, so the scene is closed.
  GameEventManager.event(GameEventType.REQUEST_FAILED, [REPORT, 3, undefined]);
  expect(happened.at(-1)).toBe('closed');
  expect(CampaginLogic.battleData).toBeInstanceOf(BattleData);
});

const result = () => CampaginLogic.recvBattleRewards(rewards(100));
// The number is how many reports are sent. A repeated reply clears the stored report, so 1 is
// enough; a lost report is sent again, which makes 2; while disconnected nothing is sent at first,
// so the only one follows later.
it.each<[string, { disconnectedBefore?: boolean; missed?: () => void }, number]>([
  ['whose reply is repeated', { missed: result }, 1],
  ['whose report never arrived', {}, 2],
  ['that ended while disconnected', { disconnectedBefore: true }, 1],
])('a lost connection loses no result of a battle %s', (_name, { disconnectedBefore, missed }, reports) => {
  CampaginLogic.recvBattleInfo(message({ type: 100 }));
  const { battleData } = CampaginLogic;
  happened = [];
  // The fake scene plays nothing, so the end is set by hand. `leaveAfterReconnect` then keeps the
  // player in the scene.
  battleData!.state = BattleState.ENDED;
  const { GameSocket } = ManageBasis;
  const setConnected = (isConnected: boolean) =>
    Object.assign(GameSocket, { canSend: () => isConnected, isCaughtUp: false });
  if (disconnectedBefore) setConnected(false);
  CampaginLogic.reqBattleRewards(100, 1, 3, 'result');
  setConnected(false);
  Requests._lost();
  GameEventManager.event(GameEventType.REQUEST_FAILED, [REPORT, -1]);
  setConnected(true);
  expect(CampaginLogic.leaveAfterReconnect()).toBe(false);
  missed?.();
  // Only now may the report be repeated: a reply among the missed messages would have made that
  // needless.
  Requests._caughtUp();
  if (!missed) result();
  expect(sent.length).toBe(reports);
  expect(happened).toEqual(['rewards 100', 'end false']);
});

// The last column lists the panels opened outside the battle. A broken-off fight is a defeat and
// gets a message, kept arena rewards are shown, and an undecided arena battle shows nothing.
it.each([
  ['a fight', 100, undefined, [Idx.COMMON_MESSAGEBOX]],
  ['one that the server has decided', BattleType.COMBAT_TYPE_JJC, '3:1:1', [Idx.COMMON_OBTAIN_DIALOG]],
  ['one that the server is still to decide', BattleType.COMBAT_TYPE_JJC, undefined, []],
])('leaves %s after a lost connection and shows its result outside', (_name, type, dropStr, panels) => {
  const shown: number[] = [];
  ManageBasis.PanelManage = { getPanelUIParam: () => ({}), showPanel: (id: number) => shown.push(id) } as never;
  CampaginLogic.recvBattleInfo(message({ type }));
  if (dropStr) CampaginLogic.recvBattleRewards({ ...rewards(type), dropStr });
  expect(CampaginLogic.leaveAfterReconnect()).toBe(true);
  // The fake scene is still open, so both panels wait for this event.
  GameEventManager.event(GameEventType.SCENE_CHANGE_COMPLETE);
  expect(shown).toEqual(panels);
});
