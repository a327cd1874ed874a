import { beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { openStages } from '../../server/campaign/campaign';
import { startedByHand } from '../../server/core/byHand';
import { Context } from '../../server/core/Context';
import type { GameServer } from '../../server/core/GameServer';
import { changePlayer } from '../../server/core/reach';
import { onAnswered } from '../../server/core/handlers';
import { foundLegion, leaveLegion } from '../../server/legion/membership';
import { appendMessage, legionMessages, chatMessageOf } from '../../server/social/chat';
import { table } from '../../server/core/tables';
import { startServer } from '../../server/main';
import { attributesOf, changeAttributes, GOLD, LEVEL } from '../../server/player/attributes';
import { preferencesOf } from '../../server/player/preferences';
import { bagOf, give } from '../../server/player/rewards';
import { climberOf } from '../../server/contests/climber';
import { takePlace } from '../../server/contests/ladder';
import { heroesOf } from '../../server/heroes/heroes';
import { troopsOf } from '../../server/troops/troops';
import { teamsOf } from '../../server/heroes/teams';
import { drumOf } from '../../server/temple/ownDrum';
import { startClient } from '../../tests/soak/client';
import { targetsIn } from '../../tests/soak/targetsIn';
import { ALL_HABITS, playWith } from '../../tests/strangers/server';
import { readTable, tableNames } from '../../tools/content/tables';
import { allActivities } from '../activity/heldActivities';
import { getPanelIDByActID } from '../activity/runningActivities';
import { CampaginLogic } from '../battle/CampaginLogic';
import type { BattleScene } from '../battle/view/BattleScene';
import { BattleType } from '../core/BattleType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { FLOWN_BUTTONS_LIST, addToSeenList } from '../core/seenList';
import { parseTable } from '../core/parseTable';
import { SceneType } from '../core/SceneType';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { tablesInOtherSpelling } from '../core/testing/otherSpelling';
import type { HeadlessPlatform } from '../engine/platform/HeadlessPlatform';
import { platform } from '../engine/Platform';
import { timer } from '../engine/Timers';
import type { UiButton } from '../engine/ui/UiButton';
import { root } from '../engine/ui/UiRoot';
import { HeroData } from '../hero/heroes/HeroData';
import { changeLocks } from '../hero/troops/lockRules';
import { SmithyLogic } from '../items/SmithyLogic';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { Proto, type RequestName } from '../proto/Proto';
import { getNeedItemID } from '../recruit/drawCosts';
import { PubLogic } from '../recruit/PubLogic';
import { PubTab } from '../recruit/PubTab';
import { ChatLogic } from '../social/ChatLogic';
import { ChatTypeInterface } from '../social/ChatTypeInterface';
import { PanelManage } from '../ui/framework/PanelManage';
import { heroFightId, stageId } from '../worldmap/rules';
import { WorldMapLogic } from '../worldmap/WorldMapLogic';
import { admitMember } from '../../server/legion/legionAdmission';
import { teamPower } from '../../server/heroes/heroPower';
import { logInAs } from '../../server/testing/logInAs';

const LOGIN: RequestName = 'ProtoPlayer_PlayerLoginReq';
const FAILED = 500;
const CITIES = 30;
/** Milliseconds after which all requests of a login were sent, including repetitions of refused ones. */
const MS_UNTIL_ALL_SENT = 8000;
/** Within this many milliseconds, a refused request must not be sent more often than in a whole normal login. */
const MS_BEFORE_REPETITION = 1000;
/** Heartbeats that a login may send in addition to those of the normal login. */
const EXTRA_HEARTBEATS = 1;
const STEP = 33;
/** Largest number of different requests refused in one login. */
const REFUSED_PER_LOGIN = 16;
/**
 * Largest number of turns of the event loop in which one step waits for replies. Without this limit, a client that
 * sends requests without end would block the test.
 */
const MOST_TURNS = 100;

let server: GameServer;
let client: Awaited<ReturnType<typeof startClient>>;
const requestTimes: { name: RequestName; at: number }[] = [];
const timesOf = (name: RequestName) => requestTimes.filter((one) => one.name === name).map((one) => one.at);

beforeAll(async () => {
  server = await startServer();
  // Opens all game functions for the player, so that his login sends all requests.
  const player = logInAs(server, 'lord');
  changeAttributes(new Context(server, player), { [LEVEL]: 60 });
  openStages(player, CITIES, 0);
  // The console is silenced, because logging would take longer than the test.
  for (const level of ['debug', 'info', 'log'] as const) vi.spyOn(console, level).mockReturnValue();
  const { refuse } = server.faults;
  const faultOf = refuse.get.bind(refuse);
  refuse.get = (name) => (requestTimes.push({ name, at: timer.now }), faultOf(name));
  client = await startClient(server, 'lord');
  // The client gets tables that write numbers as texts and texts as numbers, as other servers' tables do.
  const page = platform as HeadlessPlatform;
  const { files } = page;
  const tables = tablesInOtherSpelling();
  page.files = (url) => (url.includes(TemplateReader.ZIP_template) ? tables : files(url));
  return () => {
    client.leave();
    return server.close();
  };
});

/**
 * Advances the game's time by `ms`. Game time passes faster than replies arrive, so each step waits for open requests.
 */
async function pass(ms: number): Promise<void> {
  for (let left = ms; left > 0; left -= STEP) {
    await client.wait(STEP);
    for (let turn = 0; Requests.isWaiting && turn < MOST_TURNS; turn++)
      await new Promise((resolve) => setImmediate(resolve));
  }
}

async function logIn(): Promise<void> {
  while ((ManageBasis.SceneManage?.CurrSceneID ?? SceneType.LOGIN) === SceneType.LOGIN) {
    await pass(STEP);
    // Files and code need real time to load; `pass` advances the game's time.
    await new Promise((resolve) => setTimeout(resolve, 1));
    expect(ManageBasis.PanelManage?.IsPanelShow(PanelManageIdx.COMMON_MESSAGEBOX), 'is sent back').not.toBe(true);
  }
  await pass(MS_UNTIL_ALL_SENT);
  // Waits until the code of the windows that open after a login is loaded.
  await vi.dynamicImportSettled();
}

it('reads the same in tables that write "410" for 410 and the other way round', async () => {
  await logIn();
  for (const name of tableNames())
    expect(TemplateReader.value![name], name).toEqual(parseTable(JSON.stringify(readTable(name)), name));
});

it('continues after any refused request, and does not repeat it at once', async () => {
  await logIn();
  const usual = new Map(requestTimes.map(({ name }) => [name, timesOf(name).length]));
  usual.delete(LOGIN);
  expect(usual.size).toBeGreaterThan(50);
  const error = vi.spyOn(console, 'error').mockReturnValue();
  for (let left = [...usual.keys()]; left.length;) {
    // The refused requests are spread over the whole list, to include requests that the scene waits for, requests that
    // windows repeat, and requests that are sent once.
    const refused = left.filter((_name, at) => at % Math.ceil(left.length / REFUSED_PER_LOGIN) === 0);
    for (const name of refused) server.faults.refuse.set(name, FAILED);
    requestTimes.length = 0;
    error.mockClear();
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
    await logIn();
    server.faults.clear();
    for (const name of refused) {
      const askedAt = timesOf(name);
      // If a request is sent more often than in a normal login, the repetitions must not follow at once.
      const most = usual.get(name)! + EXTRA_HEARTBEATS;
      const hasty = askedAt.filter((at, index) => at - askedAt[index - most] < MS_BEFORE_REPETITION);
      expect(hasty.length, name).toBe(0);
    }
    // The refused requests must not have ended the session or caused other errors.
    expect(timesOf(LOGIN).length, refused.join()).toBe(1);
    expect(server.online, refused.join()).toBe(1);
    expect(error.mock.calls.filter(([text]) => !String(text).includes(`错误码${FAILED}`))).toEqual([]);
    // Some requests in `refused` were not sent, because they follow the reply to another refused request. They stay in
    // `left` and are refused in a later round.
    const isDone = (name: RequestName) => refused.includes(name) && timesOf(name).length > 0;
    expect(refused.some(isDone), refused.join()).toBe(true);
    left = left.filter((name) => !isDone(name));
  }
});

it('knows the power of the best team right after the login, as the server computes it', async () => {
  const player = server.playerByUid(CharData.playerUid)!;
  drumOf(player).level = 5;
  ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  await logIn();
  expect(HeroData.getOtherPower()).toBeGreaterThan(0);
  expect(HeroData.getTeamPower(HeroData.getFiveID().map(HeroData.getHeroById))).toBe(teamPower(player));
});

const STAGE = stageId(2, 1);

function onceDone(name: RequestName, then: () => void): void {
  let isDone = false;
  onAnswered(name, () => {
    if (!isDone) then();
    isDone = true;
  });
}

/**
 * Milliseconds that the test waits after opening a window. In this time the window opens, and the tavern repeats the
 * requests that it sends at a login.
 */
const SETTLED = 2500;

async function until(isDone: () => boolean): Promise<void> {
  while (!isDone()) {
    await pass(STEP);
    await new Promise((resolve) => setTimeout(resolve, 1));
  }
}

/** Runs `cut`, which closes the connection, and waits until the client has connected again. */
async function reconnectAfter(cut: () => void): Promise<void> {
  const { m_hSocket: line } = ManageBasis.GameSocket;
  cut();
  await until(() => ManageBasis.GameSocket.m_hSocket !== line);
  await until(() => !PanelManage.inst.IsPanelShow(PanelManageIdx.COMMON_SOCKET_RECONNECT));
  await pass(SETTLED);
}

it('works with servers that behave differently from ours, also after a reconnection', async () => {
  onTestFinished(playWith(ALL_HABITS));
  vi.spyOn(console, 'warn').mockReturnValue();
  const player = logInAs(server, 'lord');
  const forge = async () => {
    PanelManage.inst.hideAllNoMainUI();
    changePlayer(server, player, (context) => give(context, `3:500011:3,3:500021:2,3:${GOLD}:7`));
    SmithyLogic.sendSmithyForgingEquipReq({ items: [500011, 500021], equipId: 11 });
    // Some servers send the player's changed data only after the reply, so wait long enough for the reply and the data.
    await pass(2 * SETTLED);
    await until(() => !PanelManage.inst.AddPackagePid.size);
    const isShown = PanelManage.inst.IsPanelShow(PanelManageIdx.COMMON_OBTAIN_DIALOG);
    return [isShown, Requests.isOpen(Proto.API.ProtoSmithy_SmithyForgingEquipReq), CharData.gold];
  };
  ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  await logIn();
  expect(await forge()).toEqual([true, false, attributesOf(player)[GOLD]]);
  const hasCaughtUp = vi.fn();
  await reconnectAfter(() => {
    server.cutAll();
    void until(() => !ManageBasis.GameSocket.isConnected()).then(() => Requests.afterMissed(hasCaughtUp));
  });
  expect([hasCaughtUp.mock.calls.length, ManageBasis.SceneManage.CurrSceneID]).toEqual([1, SceneType.HOME]);
  expect(await forge()).toEqual([true, false, attributesOf(player)[GOLD]]);
});

it('keeps the open page and its buttons after a reconnection', async () => {
  for (const { id } of table('ACTIVITY_PLAN').values()) startedByHand(server)[id] = Math.floor(server.now);
  ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  await logIn();
  // Marks this button as seen. Otherwise an animation would move it, and its positions before and after the
  // reconnection would differ.
  addToSeenList(FLOWN_BUTTONS_LIST, 'Recruit_BtnGet');
  const { inst: panels } = PanelManage;
  const seen = () => [
    panels.showPanelArr.map(({ name }) => name).join(),
    // Leaves out the buttons of the main screen, because its map and offers change by themselves.
    ...targetsIn(root).flatMap(({ path, x, y }) => (path.includes('/mainUI/') ? [] : `${path} ${x} ${y}`)),
  ];
  const { PUB_DLG, ACTIVITY, ACTIVITY_HOLIDAY, ACTIVITY_QA, SHOP_DLG } = PanelManageIdx;
  const lastTab = allActivities().findLast(({ activityId }) => getPanelIDByActID(activityId) === ACTIVITY)!;
  const places: [PanelManageIdx, object?][] = [
    ...[0, 1, 2, 3, 4].map((tab) => [PUB_DLG, { param: `tab_${tab}` }] as [PanelManageIdx, object]),
    [ACTIVITY, { defaultActID: lastTab.activityId }],
    [ACTIVITY_HOLIDAY],
    [ACTIVITY_QA],
    [SHOP_DLG],
  ];
  for (const [panel, record] of places) {
    panels.hideAllNoMainUI();
    openPanel(panel, record);
    await until(() => panels.IsPanelShow(panel));
    await pass(SETTLED);
    const before = seen();
    await reconnectAfter(() => server.cutAll());
    expect(seen(), `${PanelManageIdx[panel]} ${JSON.stringify(record)}`).toEqual(before);
  }
});

it.each<[string, RequestName, () => void, PanelManageIdx]>([
  [
    'a draw has brought',
    'ProtoHero_HeroGoldTenRecruitReq',
    () => PubLogic.sendHeroGoldTenRecruitReq(PubTab.Senior),
    PanelManageIdx.PUB_SHOW,
  ],
  [
    'was forged',
    'ProtoSmithy_SmithyForgingEquipReq',
    () => SmithyLogic.sendSmithyForgingEquipReq({ items: [500011, 500021], equipId: 11 }),
    PanelManageIdx.COMMON_OBTAIN_DIALOG,
  ],
  [
    'has come of a sweep',
    'ProtoInstance_InstanceMopupInstReq',
    () => WorldMapLogic.sendMopupInst(heroFightId(1, 1), 1, '', () => ({})),
    PanelManageIdx.COMMON_OBTAIN_SWAP,
  ],
])('shows once, after the reconnection, what %s, if the reply was lost', async (_, name, ask, panel) => {
  const { inst: panels } = PanelManage;
  panels.hideAllNoMainUI();
  const player = server.playerByUid(CharData.playerUid)!;
  player.slice('campaign', () => ({}) as Record<string, { heroStars: number[] }>)[1].heroStars = [3];
  give(new Context(server, player), `3:${getNeedItemID(PubTab.Senior)}:10,3:500011:3,3:500021:2`);
  let times = 0;
  onAnswered(name, () => {
    times++;
    server.cutAll();
  });
  await reconnectAfter(ask);
  // Waits until the code and the UI packages of the panel are loaded.
  await until(() => !panels.AddPackagePid.size);
  expect([times, panels.IsPanelShow(panel)]).toEqual([1, true]);
  panels.hidePanel(panel);
  await reconnectAfter(() => server.cutAll());
  expect([times, panels.IsPanelShow(panel)]).toEqual([1, false]);
});

it('shows the chat of the own legion, also after joining or leaving one while disconnected', async () => {
  const login = (passport: string) => logInAs(server, passport);
  const player = login('lord');
  const [wolves, ravens] = ['Wolves', 'Ravens'].map((name) => {
    const leader = login(name);
    const legion = foundLegion(server, leader, { name, tag: name.slice(0, 3).toUpperCase(), flag: '1100:1:#ffffff' });
    appendMessage(
      legionMessages(server, legion),
      chatMessageOf(
        { server, player: leader, now: server.now },
        { channelId: ChatTypeInterface.CHAT_TYPE_LEGION, text: name },
      ),
    );
    return legion;
  });
  const read = () => [
    LegionData.inst.legionID,
    ChatLogic.data.getTypeData(ChatTypeInterface.CHAT_TYPE_LEGION).map((line) => line.getChatText()),
  ];
  const joinWolves = async () => {
    admitMember(server, wolves, player);
    await until(() => LegionData.inst.legionID === wolves.uid);
    await pass(SETTLED);
  };
  ManageBasis.SceneManage?.changeScene(SceneType.LOGIN, true);
  await logIn();
  await joinWolves();
  expect(read()).toEqual([wolves.uid, ['Wolves']]);
  ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  await logIn();
  expect(read()).toEqual([wolves.uid, ['Wolves']]);
  await reconnectAfter(() => {
    server.cutAll();
    leaveLegion(server, wolves, player);
  });
  expect(read()).toEqual([0, []]);
  await joinWolves();
  await reconnectAfter(() => {
    server.cutAll();
    leaveLegion(server, wolves, player);
    admitMember(server, ravens, player);
  });
  expect(read()).toEqual([ravens.uid, ['Ravens']]);
  leaveLegion(server, ravens, player);
});

it('keeps a skill that was locked on another device, and shows its lock', async () => {
  const SHIELDS = 101;
  const WHETSTONE = 20621;
  const player = logInAs(server, 'lord');
  const troop = troopsOf(player)[SHIELDS];
  Object.assign(troop, { star: 5, skills: [111, 121, 122, 123] });
  bagOf(player)[WHETSTONE] = 10;
  ManageBasis.SceneManage?.changeScene(SceneType.LOGIN, true);
  await logIn();
  PanelManage.inst.hideAllNoMainUI();
  openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 1, selectID: SHIELDS, tab: 3 });
  await until(() => PanelManage.inst.IsPanelShow(PanelManageIdx.HERO_CAMP_UI));
  await pass(SETTLED);
  const find = (name: string) => targetsIn(root).find(({ path }) => path.includes(name))!;
  const refine = async () => {
    await client.tap(find('btn_XiLian'), () => 0);
    await pass(SETTLED);
    const { selected } = find('refined_skill/btn_lock').object as UiButton;
    return [selected, troop.skills![0], bagOf(player)[WHETSTONE]];
  };
  preferencesOf(player)[SHIELDS] = changeLocks(0, [false, false, false, false, false, true]);
  expect(await refine()).toEqual([true, 111, 10]);
  expect(await refine()).toEqual([true, 111, 8]);
});

/** Logs in and makes the player's heroes strong enough to win a fight of this type. */
async function prepareFight(type: BattleType) {
  await logIn();
  PanelManage.inst.hideAllNoMainUI();
  const player = server.playerByUid(CharData.playerUid)!;
  const own = heroesOf(player);
  for (const hero of Object.values(own)) Object.assign(hero, { level: 60, star: 8 });
  teamsOf(player)[type] = Object.keys(own).join();
  return player;
}

async function waitForScene(scene: SceneType) {
  const { SceneManage } = ManageBasis;
  await until(() => SceneManage.CurrSceneID === scene && !SceneManage.IsChangeScene);
  await pass(SETTLED);
}

async function expectPrizes() {
  const { inst: panels } = PanelManage;
  await waitForScene(SceneType.HOME);
  await until(() => !panels.AddPackagePid.size);
  expect(panels.IsPanelShow(PanelManageIdx.COMMON_OBTAIN_DIALOG)).toBe(true);
}

const battleScene = () => ManageBasis.SceneManage.getCurrSceneInst() as BattleScene;

it.each<[string, () => unknown]>([
  ['the connection was lost', () => reconnectAfter(() => server.cutAll())],
  ['the player left', () => battleScene().battleEnd(true)],
])('shows the result of an arena fight that was decided when %s', async (_, leave) => {
  const type = BattleType.COMBAT_TYPE_JJC;
  const player = await prepareFight(type);
  const rival = logInAs(server, 'rival');
  takePlace(server, climberOf(player).stage, rival.uid, player.uid);
  climberOf(player).offered = [rival.uid];
  // Closes the connection as soon as the server has answered, so the reply is lost. After reconnecting, the client
  // must still show the fight.
  onceDone('ProtoCampaign_CampaignBatValidReq', () => server.cutAll());
  await reconnectAfter(() => CampaginLogic.reqBattleInfo(type, 1, String(rival.uid)));
  await waitForScene(SceneType.BATTLE);
  await leave();
  await expectPrizes();
});

it.each<[string, (disconnect: () => void) => void]>([
  ['answered on a lost connection', (disconnect) => onceDone('ProtoCampaign_CampaignBattleCallBackReq', disconnect)],
  ['lost with the connection', () => server.faults.cut.add('ProtoCampaign_CampaignBattleCallBackReq')],
])('shows, after the reconnection, a victory whose report was %s', async (_, lose) => {
  const type = BattleType.COMBAT_TYPE_ZX;
  await prepareFight(type);
  CampaginLogic.reqBattleInfo(type, STAGE);
  await waitForScene(SceneType.BATTLE);
  lose(() => server.cutAll());
  await reconnectAfter(() => {
    battleScene().battleQuickEnd();
    void until(() => !ManageBasis.GameSocket.isConnected()).then(() => server.faults.clear());
  });
  await until(() => PanelManage.inst.IsPanelShow(PanelManageIdx.BATTLE_WIN));
});
