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

// New players follow the tutorial, but make detours at every step: npx tsx tests/soak/newcomers.ts [how many] [first
// seed]
// The detours: the players tap beside the arrow and on other objects, fight early, leave and lose battles, and lose the
// connection.
// Each player gets the first lessons and then one later lesson, which may begin in a battle. Every second player
// follows the later lesson without detours, and reloads the page after one of its steps, each player after another
// step.
// Needs the content: npm run content
const [count = 100, first = 1] = process.argv.slice(2).map(Number);

const CONFIRM_BUTTON = /MESSAGEBOX.*butn_ok/;
const HIGHLIGHTED = /GuideMask\/fakeLabel/;
/**
 * What a player taps to follow the tutorial, and to close windows in between. If several are visible, he taps the first
 * one in this list.
 */
const TUTORIAL_TARGETS = [
  CONFIRM_BUTTON,
  /GuideInputName.*btn_ok/,
  /GuideDialog$/,
  HIGHLIGHTED,
  /PLAYER_UPLEVEL.*btn_getReward/,
  /COMMON_OBTAIN_DIALOG.*btn_confirm/,
  /COMMON_HERO_SHOW.*lod_pos/,
  /(TRIGGER_GIFT|WELFARE).*btn_close/,
];
const CLOSE_BUTTONS = /btn_(close|clsoe|back)/;
const BATTLE_BUTTONS = /List_item|btn_ok|btn_war/;
/** Number of checks after which the player makes no more detours. */
const CHECKS_WITH_DETOURS = 250;
const MOST_CHECKS = 1000;
const CHECKS_WITHOUT_TAP = 15;
/** Most checks until the login is complete. Some machines load files and code slowly. */
const MOST_LOGIN_CHECKS = 20_000;
const FIRST_BATTLE = 109;
const LAST_CLAIM = 127;
const STAGES_WON = 2;
const FIRST_STAGE = stageId(1, 1);
const UNBEATABLE_FACTOR = 1000;
const LEVEL_FOR_LESSONS = 21;
const LESSONS = [
  ...[...table('GUIDEMISSION').values()].map(({ guideid, item }) => ({ lesson: guideid, item })),
  ...[...table('FUNCTION_LV').values()].map(({ guideid }) => ({ lesson: guideid, item: '' })),
].filter(({ lesson }) => lesson > 0);
const LESSON_STEPS = LESSONS.flatMap((one) =>
  followChain(row('GUIDE', one.lesson), ({ next }) => row('GUIDE', next)).map(({ step }) => ({ ...one, step })),
);

const { log } = console;
let isGivenUp = false;
const checkMessage = (...words: unknown[]) => void (isGivenUp ||= String(words[0]).includes('the tutorial gives up'));
Object.assign(console, { log() {}, info() {}, debug() {}, warn: checkMessage, error: checkMessage });
process.on('unhandledRejection', checkMessage);

log(`${count} newcomers play their lessons. Each takes about 4 seconds.`);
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
const tutorialTarget = (all: Target[]) =>
  TUTORIAL_TARGETS.map((path) => all.find((target) => path.test(target.path))).find(Boolean);
const isShown = (...panels: P[]) => panels.some((id) => ManageBasis.PanelManage.IsPanelShow(id));
const playerNow = () => [...server.everyone].find(({ player }) => player?.record.account === account)?.player;

/** Logs in. A reload of the page is simulated by a return to the login scene. */
async function enter() {
  LoginLogic.wasLoggedOutElsewhere = false;
  if (isReloading || sceneNow() !== SceneType.LOGIN || ManageBasis.SceneManage?.IsChangeScene)
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  isReloading = false;
  let waits = 0;
  do {
    if (++waits > MOST_LOGIN_CHECKS) {
      log(`\n${account} cannot log in`);
      process.exit(1);
    }
    await client.wait(100);
    // Files and code load in real time, not in game time.
    await new Promise((resolve) => setTimeout(resolve, 5));
  } while (!playerNow() || sceneNow() === SceneType.LOGIN || ManageBasis.SceneManage.IsChangeScene);
  return playerNow()!;
}

const COSTLY_DEEDS = [Deed.HERO_RECRUITED, Deed.HERO_TAUGHT, Deed.HERO_TRAINED, Deed.FORGED];
const deedsOf = (player: Player) => COSTLY_DEEDS.map((deed) => deedCountsOf(player)[deed] ?? 0);

const faults = new Map<string, number>();

async function play(seed: number): Promise<void> {
  const random = seeded(seed);
  const anyOf = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)];
  account = `newcomer${seed}`;
  let player = await enter();
  const taps: string[] = [];
  const reported = new Set<string>();
  let isFighting = false;
  let mayLeave = false;
  let isHighlighted = false;
  /** How often the player has done each of the `COSTLY_DEEDS`: when the lesson began, and at the last check. */
  let deedsAtStart: number[] = [];
  let lastDeeds: number[] = [];

  const hasWon = () => reachedCount(player, STAGES_WON, 0) > 0;

  function report(fault: string): void {
    if (reported.has(fault)) return;
    reported.add(fault);
    faults.set(fault, (faults.get(fault) ?? 0) + 1);
    log(`\nnewcomer ${seed} ${fault}, at step ${SysGameConfig.GUIDE_CURSTEPID}\n  ${taps.slice(-12).join('\n  ')}`);
  }

  async function tap(target: Target): Promise<void> {
    taps.push(`${SysGameConfig.GUIDE_CURSTEPID} ${target.path}`);
    // The tap may confirm that the player leaves the battle. Then the end of the battle is no fault.
    mayLeave ||= CONFIRM_BUTTON.test(target.path);
    await client.tap(target, random);
  }

  const tapAnywhere = () => client.tap({ x: random() * stage.width, y: random() * stage.height }, random);

  async function tapBeside(): Promise<void> {
    taps.push('beside');
    await tapAnywhere();
  }

  function checkProgress(): void {
    const isInBattle = sceneNow() === SceneType.BATTLE;
    if (isFighting && !isInBattle && !mayLeave) report('is pulled out of a battle');
    if (!isInBattle || !isFighting) mayLeave = false;
    isFighting = isInBattle;
    // The battle may end when its result is shown, or when the player is offline: a lost connection leads back to the
    // map.
    mayLeave ||= isInBattle && (isShown(P.BATTLE_WIN, P.BATTLE_LOSE) || !playerNow());
    const deeds = deedsOf(player);
    if (isHighlighted && deeds.some((times, i) => times > lastDeeds[i] && lastDeeds[i] > deedsAtStart[i]))
      report('is led to pay twice');
    lastDeeds = deeds;
    if (SysGameConfig.GUIDE_CURSTEPID > FIRST_BATTLE && !hasWon()) report('is led past a battle that he has not won');
    if (isGivenUp) report('sees a lesson that gives up');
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
      taps.push('the connection is lost');
      server.cutAll();
      mayLeave = true;
    } else if (kind < 0.4) {
      await tapBeside();
    } else if (all.length)
      await tap(anyOf(kind < 0.7 ? all : [...all.filter(({ path }) => BATTLE_BUTTONS.test(path)), ...all]));
  }

  /** Checks that the tutorial continues after a tap on the highlighted button, without any other tap. */
  async function checkTapLeadsOn(step: number): Promise<void> {
    for (let looks = 0; looks < CHECKS_WITHOUT_TAP; looks++) {
      await client.wait(400);
      passSecond(server);
      const next = tutorialTarget(targetsIn(root));
      if (!next) continue;
      if (HIGHLIGHTED.test(next.path) && SysGameConfig.GUIDE_CURSTEPID === step)
        report('taps the highlighted button without effect');
      return;
    }
  }

  /**
   * Follows the tutorial until `isThere` returns true. With `leaveAfter`, the player makes no detours, and reloads the
   * page once after the step with this id.
   */
  async function followTutorial(isThere: () => boolean, leaveAfter = 0): Promise<void> {
    deedsAtStart = lastDeeds = deedsOf(player);
    const steps = new Set<number>();
    let lastStep = 0;
    let hasLeft = false;
    let hasClosed = false;
    for (let looks = 0; !isThere(); looks++) {
      if (looks > MOST_CHECKS) {
        report('is stuck');
        return;
      }
      const isCurious = !leaveAfter && looks < CHECKS_WITH_DETOURS;
      const now = SysGameConfig.GUIDE_CURSTEPID;
      if (leaveAfter && now !== lastStep) {
        if (steps.has(now)) {
          // If the player has closed a window, the tutorial leads him to it again. Then a repeated step is no fault.
          if (!hasClosed) report('is led in circles');
          hasClosed = false;
          steps.clear();
        }
        if (lastStep === leaveAfter && !hasLeft) {
          hasLeft = isReloading = true;
          steps.clear();
        } else steps.add(now);
        lastStep = now;
      }
      row('FBCITY', FIRST_STAGE)!.power_show = isCurious && seed % 3 === 0 ? UNBEATABLE_FACTOR * power : power;
      if (isReloading) {
        taps.push('reload');
        player = await enter();
        isFighting = false;
        // An interrupted lesson continues only when the scene is complete. Wait until it shows what to tap.
        if (leaveAfter) await client.wait(2000);
      }
      passSecond(server);
      player = playerNow() ?? player;
      checkProgress();
      const all = targetsIn(root);
      const suggested = tutorialTarget(all);
      if (isCurious && random() < 0.35) await detour(all);
      else if (suggested) {
        isHighlighted = HIGHLIGHTED.test(suggested.path);
        const step = SysGameConfig.GUIDE_CURSTEPID;
        const isSeen = !stage.input.ignoresPress(suggested.x, suggested.y);
        await tap(suggested);
        // Some players tap again within a quarter of a second.
        if (isCurious && random() < 0.2) {
          await client.wait(33 + 200 * random());
          await detour(targetsIn(root));
        } else if (isHighlighted && isSeen && random() < 0.3) await checkTapLeadsOn(step);
      } else if (isFighting) await fight(all, isCurious);
      // A notice about a skill may cover the new hero, so the player taps anywhere instead of on the hero.
      else if (isShown(P.COMMON_HERO_SHOW)) await tapBeside();
      // The tutorial waits while the player keeps tapping, so he taps only now and then.
      else if (all.length && random() < 0.2) {
        const closing = all.find(({ path }) => CLOSE_BUTTONS.test(path));
        // Some windows close only by a tap beside them.
        if (closing || random() < 0.5) await tap(closing ?? anyOf(all));
        else await tapBeside();
        hasClosed = true;
      }
      await client.wait(random() < 0.3 ? 100 : 400);
    }
  }

  const finishedSteps = () => tutorialOf(player, server).done;
  const isTutorialOver = () => !SysGameConfig.GUIDE_ONGOING && sceneNow() !== SceneType.LOGIN;
  if (seed % 5 === 0) {
    // Earlier versions of the game continued the tutorial even for players who had left the first battle. Their saved
    // progress must still work.
    const saved = [...table('GUIDE').values()].flatMap(({ step, record }) => (record && step < 200 ? step : []));
    const step = anyOf(saved.filter((one) => one >= FIRST_BATTLE));
    Object.assign(tutorialOf(player, server), { step, done: saved.filter((one) => one <= step) });
    player = await enter();
  }
  await followTutorial(() => hasWon() && finishedSteps().includes(LAST_CLAIM) && isTutorialOver());

  attributesOf(player)[LEVEL] = LEVEL_FOR_LESSONS;
  openStages(player, 4, 0);
  const isLeaving = seed % 2 > 0;
  const { lesson, item, step } = isLeaving ? LESSON_STEPS[((seed - 1) / 2) % LESSON_STEPS.length] : anyOf(LESSON_STEPS);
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
  await followTutorial(isTutorialOver, isLeaving ? step : 0);
}

const { power_show: power } = row('FBCITY', FIRST_STAGE)!;
for (let seed = first; seed < first + count; seed++) await play(seed);
log(
  `${count} newcomers: ${[...faults].map(([fault, times]) => `${times} ${fault}`).join(', ') || 'nothing went wrong'}`,
);
process.exit(faults.size ? 1 : 0);
