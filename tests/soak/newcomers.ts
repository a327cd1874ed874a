import '../../src/engine/testing/node';
import { openStages } from '../../server/campaign/campaign';
import { Context } from '../../server/core/Context';
import type { Player } from '../../server/core/Player';
import { passSecond } from '../../server/core/seconds';
import { row, table } from '../../server/core/tables';
import { startServer } from '../../server/main';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { give } from '../../server/player/rewards';
import { tutorialOf } from '../../server/player/tutorial';
import { Deed, deedCountsOf } from '../../server/tasks/deeds';
import { reachedCount } from '../../server/tasks/guideMissions';
import { BattleType } from '../../src/core/BattleType';
import { followChain } from '../../src/core/followChain';
import { ManageBasis } from '../../src/core/ManageBasis';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { SceneType } from '../../src/core/SceneType';
import { seeded } from '../../src/core/seeded';
import { SysGameConfig } from '../../src/core/SysGameConfig';
import { stage } from '../../src/engine/Stage';
import { root } from '../../src/engine/ui/UiRoot';
import { LoginLogic } from '../../src/net/LoginLogic';
import { stageId } from '../../src/worldmap/rules';
import { startClient } from './client';
import { type Target, targetsIn } from './targetsIn';

// Newcomers who follow the tutorial, but take detours at every step: npx tsx tests/soak/newcomers.ts [how many] [first seed]
// They tap beside the arrow and on other things, fight early, leave battles and lose them, and come back after the line was cut.
// Each has the first lessons and a later one. It may begin in a battle; every second newcomer only follows it, and comes back once,
// each after another step. Needs the content: npm run content
const [count = 100, first = 1] = process.argv.slice(2).map(Number);

const SURE = /MESSAGEBOX.*butn_ok/;
const LIGHT = /GuideMask\/fakeLabel/;
/** What the tutorial wants to be tapped, and what closes what comes in between; the uppermost first. */
const FOLLOWED = [
  SURE,
  /GuideInputName.*btn_ok/,
  /GuideDialog$/,
  LIGHT,
  /PLAYER_UPLEVEL.*btn_getReward/,
  /COMMON_OBTAIN_DIALOG.*btn_confirm/,
  /COMMON_HERO_SHOW.*lod_pos/,
  /(TRIGGER_GIFT|WELFARE).*btn_close/,
];
const CLOSES = /btn_(close|clsoe|back)/;
const FIGHTS = /List_item|btn_ok|btn_war/;
/** By then he has seen enough, and only follows. */
const CURIOUS = 250;
const PATIENT = 1000;
const LOOKS_ON = 15;
/** To get in, also where the machine is slow to bring files and code. */
const MOST_WAITS = 20_000;
const FIRST_BATTLE = 109;
const LAST_CLAIM = 127;
const STAGES_WON = 2;
const FIRST_STAGE = stageId(1, 1);
const HOPELESS = 1000;
const LEVEL_FOR_LESSONS = 21;
const LESSONS = [
  ...[...table('GUIDEMISSION').values()].map(({ guideid, item }) => ({ lesson: guideid, item })),
  ...[...table('FUNCTION_LV').values()].map(({ guideid }) => ({ lesson: guideid, item: '' })),
].filter(({ lesson }) => lesson > 0);
const RETURNS = LESSONS.flatMap((one) =>
  followChain(row('GUIDE', one.lesson), ({ next }) => row('GUIDE', next)).map(({ step }) => ({ ...one, step })),
);

const { log } = console;
let isGivenUp = false;
const hear = (...words: unknown[]) => void (isGivenUp ||= String(words[0]).includes('the tutorial gives up'));
Object.assign(console, { log() {}, info() {}, debug() {}, warn: hear, error: hear });
process.on('unhandledRejection', hear);

const server = await startServer({ tutorial: true });
server.world.isGuarded = true;
const client = await startClient(server, '');
let account = '';
let isReloading = false;
Object.assign(globalThis, {
  getUidAndtoken: () => `${account}||secret||0||0`,
  reload: () => void (isReloading = true),
});

const sceneNow = () => ManageBasis.SceneManage?.CurrSceneID ?? SceneType.LOGIN;
const ledTo = (all: Target[]) => FOLLOWED.map((path) => all.find((target) => path.test(target.path))).find(Boolean);
const isShown = (...panels: P[]) => panels.some((id) => ManageBasis.PanelManage.IsPanelShow(id));
const playerNow = () => [...server.everyone].find(({ player }) => player?.record.account === account)?.player;

/** Also after a reload: nothing of what the client knew is left. */
async function enter() {
  LoginLogic.wasLoggedOutElsewhere = false;
  if (isReloading || sceneNow() !== SceneType.LOGIN || ManageBasis.SceneManage?.IsChangeScene)
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  isReloading = false;
  let waits = 0;
  do {
    if (++waits > MOST_WAITS) {
      log(`\n${account} does not get in`);
      process.exit(1);
    }
    await client.wait(100);
    // Files and code come in their own time.
    await new Promise((resolve) => setTimeout(resolve, 5));
  } while (!playerNow() || sceneNow() === SceneType.LOGIN || ManageBasis.SceneManage.IsChangeScene);
  return playerNow()!;
}

const COSTLY = [Deed.HERO_RECRUITED, Deed.HERO_TAUGHT, Deed.HERO_TRAINED, Deed.FORGED];
const deedsOf = (player: Player) => COSTLY.map((deed) => deedCountsOf(player)[deed] ?? 0);

const faults = new Map<string, number>();

async function play(seed: number): Promise<void> {
  const random = seeded(seed);
  const anyOf = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)];
  account = `newcomer${seed}`;
  let player = await enter();
  const taps: string[] = [];
  const told = new Set<string>();
  let isFighting = false;
  let mayLeave = false;
  let isLed = false;
  /** How often he had done what costs something, when the lessons began and at the last look. */
  let atFirst: number[] = [];
  let before: number[] = [];

  const hasWon = () => reachedCount(player, STAGES_WON, 0) > 0;

  function tell(fault: string): void {
    if (told.has(fault)) return;
    told.add(fault);
    faults.set(fault, (faults.get(fault) ?? 0) + 1);
    log(`\nnewcomer ${seed} ${fault}, at step ${SysGameConfig.GUIDE_CURSTEPID}\n  ${taps.slice(-12).join('\n  ')}`);
  }

  async function tap(target: Target): Promise<void> {
    taps.push(`${SysGameConfig.GUIDE_CURSTEPID} ${target.path}`);
    // He has said that he leaves.
    mayLeave ||= SURE.test(target.path);
    await client.tap(target, random);
  }

  const tapAnywhere = () => client.tap({ x: random() * stage.width, y: random() * stage.height }, random);

  async function tapBeside(): Promise<void> {
    taps.push('beside');
    await tapAnywhere();
  }

  function watch(): void {
    const isInBattle = sceneNow() === SceneType.BATTLE;
    if (isFighting && !isInBattle && !mayLeave) tell('is pulled out of a battle');
    if (!isInBattle || !isFighting) mayLeave = false;
    isFighting = isInBattle;
    // A cut line leads back to the world, also one cut while the battle opened.
    mayLeave ||= isInBattle && (isShown(P.BATTLE_WIN, P.BATTLE_LOSE) || !playerNow());
    const paid = deedsOf(player);
    if (isLed && paid.some((times, i) => times > before[i] && before[i] > atFirst[i])) tell('is led to pay twice');
    before = paid;
    if (SysGameConfig.GUIDE_CURSTEPID > FIRST_BATTLE && !hasWon()) tell('is led past a battle that he has not won');
    if (isGivenUp) tell('sees a lesson that gives up');
    isGivenUp = false;
  }

  async function fight(all: Target[], isCurious: boolean): Promise<void> {
    const exit = all.find(({ path }) => path.endsWith('btn_exit'));
    if (mayLeave) await tapAnywhere();
    else if (exit && isCurious && random() < 0.2) await tap(exit);
    else await client.wait(5000);
  }

  async function detour(all: Target[]): Promise<void> {
    const kind = random();
    if (kind < 0.03) isReloading = true;
    else if (kind < 0.06) {
      taps.push('the line is cut');
      server.cutAll();
      mayLeave = true;
    } else if (kind < 0.4) {
      await tapBeside();
    } else if (all.length)
      await tap(anyOf(kind < 0.7 ? all : [...all.filter(({ path }) => FIGHTS.test(path)), ...all]));
  }

  /** What he has tapped must lead somewhere, though he does nothing else. */
  async function lookOn(step: number): Promise<void> {
    for (let looks = 0; looks < LOOKS_ON; looks++) {
      await client.wait(400);
      passSecond(server);
      const next = ledTo(targetsIn(root));
      if (!next) continue;
      if (LIGHT.test(next.path) && SysGameConfig.GUIDE_CURSTEPID === step) tell('taps what is lit in vain');
      return;
    }
  }

  /** `leaveAfter`: he only follows, and comes back once when that step is over. */
  async function goOn(isThere: () => boolean, leaveAfter = 0): Promise<void> {
    atFirst = before = deedsOf(player);
    const steps = new Set<number>();
    let last = 0;
    let hasLeft = false;
    let hasClosed = false;
    for (let looks = 0; !isThere(); looks++) {
      if (looks > PATIENT) {
        tell('is stuck');
        return;
      }
      const isCurious = !leaveAfter && looks < CURIOUS;
      const now = SysGameConfig.GUIDE_CURSTEPID;
      if (leaveAfter && now !== last) {
        if (steps.has(now)) {
          // What he has closed he is led to again.
          if (!hasClosed) tell('is led in circles');
          hasClosed = false;
          steps.clear();
        }
        if (last === leaveAfter && !hasLeft) {
          hasLeft = isReloading = true;
          steps.clear();
        } else steps.add(now);
        last = now;
      }
      row('FBCITY', FIRST_STAGE)!.power_show = isCurious && seed % 3 === 0 ? HOPELESS * power : power;
      if (isReloading) {
        taps.push('reload');
        player = await enter();
        isFighting = false;
        // What he has left goes on when he sees the game.
        if (leaveAfter) await client.wait(2000);
      }
      passSecond(server);
      player = playerNow() ?? player;
      watch();
      const all = targetsIn(root);
      const led = ledTo(all);
      if (isCurious && random() < 0.35) await detour(all);
      else if (led) {
        isLed = LIGHT.test(led.path);
        const step = SysGameConfig.GUIDE_CURSTEPID;
        const isSeen = !stage.input.isStray(led.x, led.y);
        await tap(led);
        // Some fingers are fast.
        if (isCurious && random() < 0.2) {
          await client.wait(33 + 200 * random());
          await detour(targetsIn(root));
        } else if (isLed && isSeen && random() < 0.3) await lookOn(step);
      } else if (isFighting) await fight(all, isCurious);
      // A note about a skill may lie over the hero.
      else if (isShown(P.COMMON_HERO_SHOW)) await tapBeside();
      // Whoever never rests is not led on.
      else if (all.length && random() < 0.2) {
        const closing = all.find(({ path }) => CLOSES.test(path));
        // Some windows only close by a tap beside them.
        if (closing || random() < 0.5) await tap(closing ?? anyOf(all));
        else await tapBeside();
        hasClosed = true;
      }
      await client.wait(random() < 0.3 ? 100 : 400);
    }
  }

  const done = () => tutorialOf(player, server).done;
  const isAtRest = () => !SysGameConfig.GUIDE_ONGOING && sceneNow() !== SceneType.LOGIN;
  if (seed % 5 === 0) {
    // Earlier versions led on whoever had left the first battle.
    const saved = [...table('GUIDE').values()].flatMap(({ step, record }) => (record && step < 200 ? step : []));
    const step = anyOf(saved.filter((one) => one >= FIRST_BATTLE));
    Object.assign(tutorialOf(player, server), { step, done: saved.filter((one) => one <= step) });
    player = await enter();
  }
  await goOn(() => hasWon() && done().includes(LAST_CLAIM) && isAtRest());

  attributesOf(player)[LEVEL] = LEVEL_FOR_LESSONS;
  openStages(player, 4, 0);
  const isLeaving = seed % 2 > 0;
  const { lesson, item, step } = isLeaving ? RETURNS[((seed - 1) / 2) % RETURNS.length] : anyOf(RETURNS);
  if (item) give(new Context(server, player), item);
  player = await enter();
  await client.wait(6000);
  if (!isLeaving && random() < 0.5) {
    ManageBasis.classes.CampaginLogic.reqBattleInfo(
      BattleType.COMBAT_TYPE_ZX,
      ManageBasis.classes.WorldMapData.getFbId(),
    );
    await client.wait(1000 * random());
  }
  taps.push(`lesson ${lesson}`);
  ManageBasis.GuideMain.GuideOpen(lesson);
  await goOn(isAtRest, isLeaving ? step : 0);
}

const { power_show: power } = row('FBCITY', FIRST_STAGE)!;
for (let seed = first; seed < first + count; seed++) await play(seed);
log(
  `${count} newcomers: ${[...faults].map(([fault, times]) => `${times} ${fault}`).join(', ') || 'nothing went wrong'}`,
);
process.exit(faults.size ? 1 : 0);
