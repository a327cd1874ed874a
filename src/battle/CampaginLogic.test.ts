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
import type { BattleSetup } from './sim/types';
import { battleTables, sampleSetup } from './testing/sampleBattle';

const REPORT = Proto.API.ProtoCampaign_CampaignBattleCallBackReq;

let happened: string[];
let sent: { name: RequestName; body: Record<string, unknown> }[];
let inBattle: boolean;
let platform: HeadlessPlatform;

const screen: BattleScreen = {
  starWait: (code) => happened.push(`wait ${requestName(code)}`),
  stopWait: (code) => happened.push(`go on ${requestName(code)}`),
  options: () => ({ figures: 3 }),
  showScene(_battle, shown) {
    inBattle = true;
    shown();
  },
  scene: () =>
    inBattle
      ? {
          battleData: CampaginLogic.battleData!,
          battleinit: (battle) => happened.push(`battle of kind ${battle.playType}`),
          battleEndServerResp: (decoded) => happened.push(`end ${decoded}`),
          closeBattle: () => {
            happened.push('left');
            inBattle = false;
          },
        }
      : undefined,
  editBattle: () => happened.push('edit'),
  watchBattle: () => happened.push('watch'),
};

const message = (setup: Partial<BattleSetup>): SetupMessage =>
  decode(
    'ProtoCampaign.CampaignBatValidResp',
    encode('ProtoCampaign.CampaignBatValidResp', { ...sampleSetup({ seed: 3, heroes: 2, troops: false }), ...setup }),
  );
const rewards = (type: number): RewardsReply =>
  decode('ProtoCampaign.CampaignBattleCallBackResp', encode('ProtoCampaign.CampaignBattleCallBackResp', { type }));

beforeEach(() => {
  platform = new HeadlessPlatform();
  platform.time += 60_000;
  usePlatform(platform);
  useTables(battleTables());
  happened = [];
  sent = [];
  inBattle = false;
  ManageBasis.GameSocket = {
    sendMsg: (code: number, body: Record<string, unknown>) => sent.push({ name: requestName(code)!, body }) > 0,
    canSend: () => true,
    isCaughtUp: true,
  } as never;
  CampaginLogic.clearData();
  CampaginLogic.battleData = undefined;
  CampaginLogic.init(screen);
  for (const type of [BattleType.COMBAT_TYPE_ZX, BattleType.COMBAT_TYPE_JJC])
    CampaginLogic.onResult(type, () => happened.push(`rewards ${type}`));
});
afterEach(() => GameEventManager.offAllCaller(CampaginLogic));

it('asks once in a while, but always when the battle is not to be played', () => {
  CampaginLogic.reqBattleInfo(100, 1);
  CampaginLogic.reqBattleInfo(100, 2);
  CampaginLogic.reqBattleInfo(108, 3, '', true);
  platform.time += 3000;
  CampaginLogic.reqBattleInfo(100, 4);
  expect(sent.map(({ body }) => body.instId)).toEqual([1, 3, 4]);
});

it.each<[string, Partial<BattleSetup>, boolean, string[]]>([
  ['a fight', { type: 100 }, false, ['battle of kind 1']],
  ['the tutorial', { type: 0 }, true, ['battle of kind 2']],
  ['the editor', { type: 0 }, false, ['edit']],
  ['sparring', { type: 501 }, false, ['watch', 'battle of kind 3']],
  ['the tower shows nothing', { type: 209 }, false, []],
])('starts %s', (_name, setup, guide, steps) => {
  CampaginLogic.guide = guide;
  CampaginLogic.recvBattleInfo(message(setup));
  expect(happened.slice(1)).toEqual(steps);
  expect(CampaginLogic.guide).toBe(false);
});

it('reports a fight, hands its rewards to the mode and ends it', () => {
  CampaginLogic.recvBattleInfo(message({ type: 100 }));
  CampaginLogic.reqBattleRewards(100, 1, 3, 'result');
  CampaginLogic.recvBattleRewards(rewards(100));
  expect(sent.map(({ body }) => body)).toEqual([{ type: 100, instId: 1, star: 3, validStr: 'result' }]);
  expect(happened.slice(2)).toEqual(['rewards 100', 'end false']);
  expect(CampaginLogic.battleData!.rewardGet).toBe(true);
});

it('drops the rewards of a battle that was left, and only those, also when a mended line tells them again', () => {
  CampaginLogic.reqBattleRewards(100, 1, 0, '', true);
  GameEventManager.event(GameEventType.REQUEST_FAILED, [REPORT, -1]);
  CampaginLogic.recvBattleRewards(rewards(BattleType.COMBAT_TYPE_JJC));
  CampaginLogic.recvBattleRewards(rewards(100));
  CampaginLogic.recvBattleRewards(rewards(100));
  expect(happened).toEqual(['rewards 100']);
});

it.each([
  ['before', true],
  ['after', false],
])('shows an arena result that comes %s the end of the battle, and never an old one', (_when, early) => {
  const type = BattleType.COMBAT_TYPE_JJC;
  CampaginLogic.resultResp = rewards(type);
  CampaginLogic.reqBattleInfo(type, 5);
  CampaginLogic.recvBattleInfo(message({ type }));
  happened = [];
  if (early) CampaginLogic.recvBattleRewards(rewards(type));
  expect(happened).toEqual([]);
  CampaginLogic.reqBattleRewards(type, 5, 3, 'result');
  if (!early) CampaginLogic.recvBattleRewards(rewards(type));
  expect(happened).toEqual(['rewards 203', 'end false']);
  expect([sent.length, CampaginLogic.resultResp]).toEqual([1, undefined]);
});

it.each([
  ['its own', '', 'sample-3'],
  ["the server's", '2|9|||||||0||', 'sample-3'],
  ["the server's unnamed", '2|9|||||||0||', ''],
])('resolves a battle without playing it and reports %s result', (_whose, battleStr, mask) => {
  const setup = sampleSetup({ seed: 3, heroes: 2, troops: false, type: 108 });
  CampaginLogic.reqBattleInfo(108, 1, '', true);
  CampaginLogic.recvBattleInfo(message(setup));
  CampaginLogic.recvBattleResult({ mask: 'another battle', battleStr: '1|' });
  CampaginLogic.recvBattleResult({ mask, battleStr });
  const validStr = battleStr || runBattle(setup, battleTables()).result;
  expect(sent[1].body).toEqual({ type: 108, instId: 1, star: Number(validStr[0]), validStr });
  happened = [];
  CampaginLogic.recvBattleRewards(rewards(108));
  expect(happened).toEqual(['go on ProtoCampaign_CampaignBattleCallBackReq', 'end true']);
  CampaginLogic.instBattleReq(1, 2, true);
  expect(CampaginLogic.jump).toBe(false);
});

it('fights by the tables that a server has sent since the last battle', () => {
  const tables = BattleTemplate.TemplateReader;
  const morale = BattleConfig.MoralePerAtk;
  BattleTemplate.TemplateReader = {
    getTemplateById: (table, id) => tables.getTemplateById(table, id),
    getTemplateArray: (table, filter) =>
      table === BattleTemplate.TABLES.BASEDATA
        ? [{ name: 'atk_moraleInc', score: morale + 5 }]
        : tables.getTemplateArray(table, filter),
  };
  CampaginLogic.recvBattleInfo(message({ type: 100 }));
  expect(BattleConfig.MoralePerAtk).toBe(morale + 5);
});

it('lets the player out when the report is refused', () => {
  CampaginLogic.recvBattleInfo(message({ type: 100 }));
  CampaginLogic.reqBattleRewards(100, 1, 3, 'result');
  GameEventManager.event(GameEventType.REQUEST_FAILED, [REPORT, 3, undefined]);
  expect(happened.at(-1)).toBe('left');
  expect(CampaginLogic.battleData).toBeInstanceOf(BattleData);
});

const result = () => CampaginLogic.recvBattleRewards(rewards(100));
it.each<[string, { cutBefore?: boolean; missed?: () => void }, number]>([
  ['whose answer comes again', { missed: result }, 1],
  ['whose report never arrived', {}, 2],
  ['that ended while the line was down', { cutBefore: true }, 1],
])('a cut line loses nothing of a battle %s', (_name, { cutBefore, missed }, reports) => {
  CampaginLogic.recvBattleInfo(message({ type: 100 }));
  const { battleData } = CampaginLogic;
  happened = [];
  battleData!.state = -1;
  const { GameSocket } = ManageBasis;
  const line = (isIn: boolean) => Object.assign(GameSocket, { canSend: () => isIn, isCaughtUp: false });
  if (cutBefore) line(false);
  CampaginLogic.reqBattleRewards(100, 1, 3, 'result');
  line(false);
  Requests._lost();
  GameEventManager.event(GameEventType.REQUEST_FAILED, [REPORT, -1]);
  line(true);
  expect(CampaginLogic.leaveCutBattle()).toBe(false);
  missed?.();
  Requests._caughtUp();
  if (!missed) result();
  expect(sent.length).toBe(reports);
  expect(happened).toEqual(['rewards 100', 'end false']);
});

it.each([
  ['a fight', 100, undefined, [Idx.COMMON_MESSAGEBOX]],
  ['one that the server has decided', BattleType.COMBAT_TYPE_JJC, '3:1:1', [Idx.COMMON_OBTAIN_DIALOG]],
  ['one that the server is still to decide', BattleType.COMBAT_TYPE_JJC, undefined, []],
])(
  'leads out of %s that the cut line has broken off, and shows there what has become of it',
  (_name, type, dropStr, panels) => {
    const shown: number[] = [];
    ManageBasis.PanelManage = { getPanelUIParam: () => ({}), showPanel: (id: number) => shown.push(id) } as never;
    CampaginLogic.recvBattleInfo(message({ type }));
    if (dropStr) CampaginLogic.recvBattleRewards({ ...rewards(type), dropStr });
    expect(CampaginLogic.leaveCutBattle()).toBe(true);
    GameEventManager.event(GameEventType.SCENE_CHANGE_COMPLETE);
    expect(shown).toEqual(panels);
  },
);
