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
const isTutorialOver = () => !SysGameConfig.GUIDE_ONGOING && sceneNow() !== SceneType.LOGIN;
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

const { power_show: power } = row('FBCITY', FIRST_STAGE)!;

/**
 * A new player. `play` tells the course of his game. `followTutorial` looks at the screen again and again: the player
 * taps something each time (`act`), and faults of the tutorial are reported.
 */
class Newcomer {
  private readonly random: () => number;
  private player!: Player;
  /** What the player has done so far. Each reported fault shows the last entries. */
  private readonly taps: string[] = [];
  private readonly reported = new Set<string>();
  /** Whether the player was in a battle at the last check. */
  private isFighting = false;
  /** Whether the end of the present battle is no fault of the tutorial. */
  private mayLeave = false;
  /** Whether the last suggested target was a highlighted button. */
  private isHighlighted = false;
  /** How often the player has done each of the `COSTLY_DEEDS`: when the lesson began, and at the last check. */
  private deedsAtStart: number[] = [];
  private lastDeeds: number[] = [];
  /** The steps that `checkSteps` has seen, and whether the player has reloaded the page or closed a window meanwhile. */
  private lesson = { steps: new Set<number>(), lastStep: 0, hasReloaded: false, hasClosed: false };

  constructor(private readonly seed: number) {
    this.random = seeded(seed);
  }

  /** Plays the first lessons, and then a later one. */
  async play(): Promise<void> {
    account = `newcomer${this.seed}`;
    this.player = await enter();
    if (this.seed % 5 === 0) await this.loadOldProgress();
    await this.followTutorial(() => this.hasWon && this.finishedSteps.includes(LAST_CLAIM) && isTutorialOver());

    attributesOf(this.player)[LEVEL] = LEVEL_FOR_LESSONS;
    openStages(this.player, 4, 0);
    const isReloadingLater = this.seed % 2 > 0;
    const { lesson, item, step } = isReloadingLater
      ? LESSON_STEPS[((this.seed - 1) / 2) % LESSON_STEPS.length]
      : this.anyOf(LESSON_STEPS);
    if (item) give(new Context(server, this.player), item);
    this.player = await enter();
    await client.wait(6000);

    const beginsInBattle = !isReloadingLater && this.random() < 0.5;
    if (beginsInBattle) {
      ManageBasis.classes.CampaginLogic.reqBattleInfo(
        BattleType.COMBAT_TYPE_ZX,
        ManageBasis.classes.WorldMapData.getFbId(),
      );
      await client.wait(1000 * this.random());
    }
    this.taps.push(`lesson ${lesson}`);
    ManageBasis.GuideMain.GuideOpen(lesson);
    await this.followTutorial(isTutorialOver, isReloadingLater ? step : 0);
  }

  /**
   * Continues from a progress that earlier versions of the game have saved. They continued the tutorial even for players
   * who had left the first battle.
   */
  private async loadOldProgress(): Promise<void> {
    const saved = [...table('GUIDE').values()].flatMap(({ step, record }) => (record && step < 200 ? step : []));
    const step = this.anyOf(saved.filter((one) => one >= FIRST_BATTLE));
    Object.assign(tutorialOf(this.player, server), { step, done: saved.filter((one) => one <= step) });
    this.player = await enter();
  }

  /**
   * Follows the tutorial until `isThere` returns true. With `reloadAfter`, the player makes no detours, and reloads the
   * page once after the step with this id.
   */
  private async followTutorial(isThere: () => boolean, reloadAfter = 0): Promise<void> {
    this.deedsAtStart = this.lastDeeds = deedsOf(this.player);
    this.lesson = { steps: new Set(), lastStep: 0, hasReloaded: false, hasClosed: false };
    for (let looks = 0; !isThere(); looks++) {
      if (looks > MOST_CHECKS) {
        this.report('is stuck');
        return;
      }
      const isCurious = !reloadAfter && looks < CHECKS_WITH_DETOURS;
      if (reloadAfter) this.checkSteps(reloadAfter);
      const losesBattles = isCurious && this.seed % 3 === 0;
      row('FBCITY', FIRST_STAGE)!.power_show = losesBattles ? UNBEATABLE_FACTOR * power : power;

      if (isReloading) {
        this.taps.push('reload');
        this.player = await enter();
        this.isFighting = false;
        // An interrupted lesson continues only when the scene is complete. Wait until it shows what to tap.
        if (reloadAfter) await client.wait(2000);
      }
      passSecond(server);
      this.player = playerNow() ?? this.player;
      this.checkProgress();
      await this.act(isCurious);
      await client.wait(this.random() < 0.3 ? 100 : 400);
    }
  }

  // Checks of the tutorial

  private get hasWon(): boolean {
    return reachedCount(this.player, STAGES_WON, 0) > 0;
  }

  private get finishedSteps(): readonly number[] {
    return tutorialOf(this.player, server).done;
  }

  /** Reports a fault, once for each player. */
  private report(fault: string): void {
    if (this.reported.has(fault)) return;
    this.reported.add(fault);
    faults.set(fault, (faults.get(fault) ?? 0) + 1);
    const lastTaps = this.taps.slice(-12).join('\n  ');
    log(`\nnewcomer ${this.seed} ${fault}, at step ${SysGameConfig.GUIDE_CURSTEPID}\n  ${lastTaps}`);
  }

  /** Checks that no step of a lesson is repeated. Reloads the page after the step `reloadAfter`. */
  private checkSteps(reloadAfter: number): void {
    const { lesson } = this;
    const { steps, lastStep } = lesson;
    const step = SysGameConfig.GUIDE_CURSTEPID;
    if (step === lastStep) return;
    if (steps.has(step)) {
      // If the player has closed a window, the tutorial leads him to it again. Then a repeated step is no fault.
      if (!lesson.hasClosed) this.report('is led in circles');
      lesson.hasClosed = false;
      steps.clear();
    }
    if (lastStep === reloadAfter && !lesson.hasReloaded) {
      lesson.hasReloaded = isReloading = true;
      steps.clear();
    } else steps.add(step);
    lesson.lastStep = step;
  }

  private checkProgress(): void {
    const isInBattle = sceneNow() === SceneType.BATTLE;
    if (this.isFighting && !isInBattle && !this.mayLeave) this.report('is pulled out of a battle');
    if (!isInBattle || !this.isFighting) this.mayLeave = false;
    this.isFighting = isInBattle;
    // The battle may end when its result is shown, or when the player is offline: a lost connection leads back to the
    // map.
    this.mayLeave ||= isInBattle && (isShown(P.BATTLE_WIN, P.BATTLE_LOSE) || !playerNow());

    const deeds = deedsOf(this.player);
    const { isHighlighted, lastDeeds, deedsAtStart } = this;
    if (isHighlighted && deeds.some((times, i) => times > lastDeeds[i] && lastDeeds[i] > deedsAtStart[i]))
      this.report('is led to pay twice');
    this.lastDeeds = deeds;
    if (SysGameConfig.GUIDE_CURSTEPID > FIRST_BATTLE && !this.hasWon)
      this.report('is led past a battle that he has not won');
    if (isGivenUp) this.report('sees a lesson that gives up');
    isGivenUp = false;
  }

  /** Checks that the tutorial continues after a tap on the highlighted button, without any other tap. */
  private async checkTapLeadsOn(step: number): Promise<void> {
    for (let looks = 0; looks < CHECKS_WITHOUT_TAP; looks++) {
      await client.wait(400);
      passSecond(server);
      const next = tutorialTarget(targetsIn(root));
      if (!next) continue;
      if (HIGHLIGHTED.test(next.path) && SysGameConfig.GUIDE_CURSTEPID === step)
        this.report('taps the highlighted button without effect');
      return;
    }
  }

  // What the player does

  /** Looks at the screen, and usually taps something. A curious player also makes detours. */
  private async act(isCurious: boolean): Promise<void> {
    const all = targetsIn(root);
    const suggested = tutorialTarget(all);
    if (isCurious && this.random() < 0.35) await this.detour(all);
    else if (suggested) await this.tapSuggested(suggested, isCurious);
    else if (this.isFighting) await this.fight(all, isCurious);
    // A notice about a skill may cover the new hero, so the player taps anywhere instead of on the hero.
    else if (isShown(P.COMMON_HERO_SHOW)) await this.tapBeside();
    // The tutorial waits while the player keeps tapping, so he taps only now and then.
    else if (all.length && this.random() < 0.2) await this.closeWindow(all);
  }

  private async tapSuggested(suggested: Target, isCurious: boolean): Promise<void> {
    this.isHighlighted = HIGHLIGHTED.test(suggested.path);
    const step = SysGameConfig.GUIDE_CURSTEPID;
    const isSeen = !stage.input.ignoresPress(suggested.x, suggested.y);
    await this.tap(suggested);
    // Some players tap again within a quarter of a second.
    if (isCurious && this.random() < 0.2) {
      await client.wait(33 + 200 * this.random());
      await this.detour(targetsIn(root));
    } else if (this.isHighlighted && isSeen && this.random() < 0.3) await this.checkTapLeadsOn(step);
  }

  private async fight(all: Target[], isCurious: boolean): Promise<void> {
    const exit = all.find(({ path }) => path.endsWith('btn_exit'));
    if (this.mayLeave) await this.tapAnywhere();
    else if (exit && isCurious && this.random() < 0.2) await this.tap(exit);
    else await client.wait(5000);
  }

  private async closeWindow(all: Target[]): Promise<void> {
    const closing = all.find(({ path }) => CLOSE_BUTTONS.test(path));
    // Some windows close only by a tap beside them.
    if (closing || this.random() < 0.5) await this.tap(closing ?? this.anyOf(all));
    else await this.tapBeside();
    this.lesson.hasClosed = true;
  }

  /** Does something that the tutorial has not asked for. */
  private async detour(all: Target[]): Promise<void> {
    const kind = this.random();
    if (kind < 0.03) isReloading = true;
    else if (kind < 0.06) {
      this.taps.push('the connection is lost');
      server.cutAll();
      this.mayLeave = true;
    } else if (kind < 0.4) {
      await this.tapBeside();
    } else if (all.length)
      await this.tap(this.anyOf(kind < 0.7 ? all : [...all.filter(({ path }) => BATTLE_BUTTONS.test(path)), ...all]));
  }

  private async tap(target: Target): Promise<void> {
    this.taps.push(`${SysGameConfig.GUIDE_CURSTEPID} ${target.path}`);
    // The tap may confirm that the player leaves the battle. Then the end of the battle is no fault.
    this.mayLeave ||= CONFIRM_BUTTON.test(target.path);
    await client.tap(target, this.random);
  }

  private async tapBeside(): Promise<void> {
    this.taps.push('beside');
    await this.tapAnywhere();
  }

  private tapAnywhere(): Promise<void> {
    return client.tap({ x: this.random() * stage.width, y: this.random() * stage.height }, this.random);
  }

  private anyOf<T>(list: readonly T[]): T {
    return list[Math.floor(this.random() * list.length)];
  }
}

for (let seed = first; seed < first + count; seed++) await new Newcomer(seed).play();
log(
  `${count} newcomers: ${[...faults].map(([fault, times]) => `${times} ${fault}`).join(', ') || 'nothing went wrong'}`,
);
process.exit(faults.size ? 1 : 0);
