import { GameConfig } from '../../core/GameConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { doActionFirst, doActionSecond, doActionThird } from './actions';
import { claimOfWhatIsDone, isAheadOf } from './detours';
import { GuideLogic, type GuideRow } from './GuideLogic';
import { GuideType as T } from './GuideType';
import { Sight, whatPlayerSees } from './sight';
import { BATTLE_SCENE, isInWindow, isOnMap, isPointing, rowOf, stepsFrom } from './steps';
import { bringIntoView, findTarget, hasNothingToClaim } from './targets';

const SCENES: Record<number, SceneType | undefined> = { 1: SceneType.WMAP, 2: SceneType.HOME, 3: SceneType.RMAP };
const FIRST_BATTLE = '1001';
const CITY_WAR = '1002';
const MS_BETWEEN_CHECKS = 100;
/**
 * Milliseconds in which a feature must react to a tap on the step's target. After that the tutorial points at the
 * target again.
 */
const REACTION_MS = 1500;
/** Number of taps without effect after which the step is given up. */
const MAX_TAPS = 3;
/** Milliseconds after which a missing target makes the step fail. */
const MISSING_TARGET_MS = 2500;
const MISSING_BATTLE_MS = 5000;
/** Milliseconds that an animation on a map may take, such as a march or a camera move through the city. */
const LONGEST_ANIMATION_MS = 20_000;
/** Milliseconds for which taps are blocked at most while a target is missing. */
const LONGEST_BLOCK_MS = 1000;
const BATTLE_PAUSE_MS = 300;
const TALKS = [T.GUIDE_TALK, T.GUIDE_TALKSMALL];

enum State {
  /** The scene of the step must be entered first. */
  ENTERING,
  WAITING,
  /** The player has tapped the target, or the step runs by itself. An event of the feature ends the step. */
  TAPPED,
  /** The step has ended. The player must close notices on top of the screen before the next step starts. */
  OVER,
  DONE,
}

/**
 * Shows one step of the tutorial and waits for its end. Checks the screen ten times a second and continues from what
 * the player sees, so a refused request, a slow file or another window only delays the step.
 */
export class GuideRunManage {
  m_guideData: GuideRow | null = null;
  private state = State.DONE;
  private end: (next: number) => void = () => {};
  private isTalkOpen = false;
  private isSaved = false;
  private hasFought = false;
  /** Whether the code of the war that the tutorial simulates is still loading. */
  private isWarLoading = false;
  private isBlocked = false;
  private taps = 0;
  /** Time of the last progress. The timeouts of the step are measured from here. */
  private idleSince = 0;
  /**
   * Order number of the panel opened last (`PanelManage.lastOpened`) when the player chose how to improve after a
   * defeat. `Infinity` after he has closed the panel that this choice opened.
   */
  private beforeChoice = Infinity;

  /** `lost` is called when a step can't be shown, `refused` when its target does not react to taps. */
  constructor(
    private readonly lost: () => void,
    private readonly refused: () => void,
  ) {
    const on = (type: E, method: (...data: never[]) => void) => GameEventManager.on(type, this, method, []);
    on(E.GUIDE_STEP_SUCCESS, this.runSuccess);
    on(E.GUIDE_STEP_SUCCESSANDNEXT, this.eventRunNext);
    on(E.HOME_MAP_PLAY_GUIDE_ANI_END, this.eventRunNext);
    // The first event means that the field map is ready. Later ones only redraw its objects.
    GameEventManager.once(E.RMAP_GUIDE_RES_UPDATA, this, this.eventRunNext, []);
    on(E.SHOW_CITY_COMPELETED, this.eventCityShowCompeleted);
    on(E.BATTLE_LOSE_CHOICE, () => void (this.beforeChoice = ManageBasis.PanelManage.lastOpened));
    // Features outside the tutorial block taps too, and rely on the tutorial to unblock them.
    on(E.GUIDE_SHOW_MASK, () => void (this.isBlocked = true));
    on(E.GUIDE_HIDE_MASK, () => void (this.isBlocked = false));
    timer.loop(MS_BETWEEN_CHECKS, this, this.checkScreen);
  }

  clear(): void {
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
    this.state = State.DONE;
    this.hidePanel();
    this.blockTaps(false);
  }

  run(row: GuideRow, end: (next: number) => void): void {
    this.m_guideData = row;
    this.end = end;
    this.isTalkOpen = false;
    this.isSaved = false;
    // A battle may continue through several steps, so keep `hasFought` during the battle.
    this.hasFought &&= row.scene === BATTLE_SCENE;
    this.isWarLoading = false;
    this.taps = 0;
    this.state = State.ENTERING;
    this.resetTimeout();
    SysGameConfig.GUIDE_CURSTEPID = row.step;
    SysGameConfig.GUIDE_ACTION = row.action;
    GameEventManager.event(E.GUIDE_PLAY);
    doActionFirst(row.action);
    this.checkScreen();
  }

  hidePanel(): void {
    const { PanelManage } = ManageBasis;
    PanelManage.hidePanel(P.GUIDE_DIALOG_MASK);
    PanelManage.hidePanel(P.GUIDE_INPUT_NAME);
    if (PanelManage.getPanelById(P.GUIDE_DIALOG_TALK, false)?.isOfTutorial) PanelManage.hidePanel(P.GUIDE_DIALOG_TALK);
    this.isTalkOpen = false;
  }

  // Checking the screen

  private checkScreen(): void {
    const row = this.m_guideData;
    if (!row || this.state === State.DONE) return;
    if (!ManageBasis.PanelManage.hasWindowSince(this.beforeChoice)) this.beforeChoice = Infinity;
    const hasTapped = this.state === State.TAPPED;
    const pointsNow = isPointing(row) && (hasTapped || this.state === State.WAITING);
    const sight = whatPlayerSees(pointsNow ? row.param : '', hasTapped || row.scene === BATTLE_SCENE);
    if (sight === Sight.NOTICE) this.hideStep();
    else if (sight === Sight.LOADING || this.isWarLoading) this.resetTimeout();
    else if (this.state === State.OVER) this.runNextIfWon(row.next);
    else if (hasTapped) this.showStep(row, sight);
    else if (isOnMap(row) && (sight === Sight.BATTLE || this.isBusy())) this.hideStep();
    else this.leadToTarget(row, sight);
  }

  /**
   * Whether the player looks at rewards, or at the panel that he chose after a defeat. Entering the scene of the step
   * would close them.
   */
  private isBusy(): boolean {
    return this.state === State.ENTERING && (ManageBasis.PanelManage.isShowingPrizes || this.beforeChoice < Infinity);
  }

  /**
   * Leads the player to the object that he must tap in this step. If he has already accomplished the mission, continues
   * with the step that claims it.
   */
  private leadToTarget(row: GuideRow, sight: Sight): void {
    const claim = claimOfWhatIsDone(row);
    if (claim) this.runNext(claim);
    else if (this.state === State.WAITING) this.showStep(row, sight);
    else if (this.enterScene(row)) this.checkScreen();
  }

  /** Hides the step, without a time limit, while the player uses another panel. */
  private hideStep(): void {
    this.hidePanel();
    this.blockTaps(false);
    this.resetTimeout();
  }

  private resetTimeout(): void {
    this.idleSince = timer.now;
  }

  private get idleTime(): number {
    return timer.now - this.idleSince;
  }

  /** Blocks or unblocks taps on the game. */
  private blockTaps(on: boolean): void {
    if (on === this.isBlocked) return;
    this.isBlocked = on;
    GameEventManager.event(on ? E.GUIDE_SHOW_MASK : E.GUIDE_HIDE_MASK);
  }

  /** Enters the scene of the step. Returns true when the player is there. */
  private enterScene(row: GuideRow): boolean {
    const { SceneManage, PlayerLogic, classes } = ManageBasis;
    if (isOnMap(row)) ManageBasis.PanelManage.hideAllNoMainUI();
    const scene = SCENES[row.scene];
    if (scene && scene !== SceneManage.CurrSceneID) {
      if (!SceneManage.changeScene(scene) && this.idleTime > MISSING_TARGET_MS) this.lost();
      return false;
    }
    this.state = State.WAITING;
    if (row.scene === BATTLE_SCENE) this.hidePanel();
    if (row.param === FIRST_BATTLE) {
      PlayerLogic.sendPlayerLogPanel('sd-第一场假战斗');
      if (GameConfig.iosVerifyOther) this.runNext();
      else classes.CampaginLogic.instBattleReq(1, 2, true);
    }
    if (row.param === CITY_WAR) {
      PlayerLogic.sendPlayerLogPanel('sd-精英攻城');
      const { charName, playerUid } = CharData;
      const war = classes.CityWarSim.initSim([SysGameConfig.GUIDE_CITYWARD_HEROTEAM_ID, charName, playerUid]);
      this.isWarLoading = true;
      void war.then((sim) => {
        this.isWarLoading = false;
        if (!sim) this.lost();
      });
      GameEventManager.event(E.GUIDE_HIDE_MASK);
    }
    doActionSecond(row.action);
    bringIntoView(row.param);
    this.resetTimeout();
    return true;
  }

  private showStep(row: GuideRow, sight: Sight): void {
    if (row.scene === BATTLE_SCENE && row.type === T.GUIDE_TALK) this.pauseInBattle();
    else if (TALKS.includes(row.type)) this.showTalk(row);
    else if (isPointing(row)) this.showTarget(row, sight);
    else if (row.type === T.GUIDE_REGISTER_NAME) this.askName(row);
    else if (row.type === T.GUIDE_BATTLE || row.type === T.GUIDE_BATT_VALUE) this.waitForBattle(row, sight);
    else if (row.type === T.GUIDE_SHOWPANEL || row.type === T.GUIDE_SHOWPANEL_HIDEMASK) this.openPanelOf(row);
    else if (this.state === State.WAITING) this.runAction(row);
  }

  // Showing the step, by its type

  /** In a battle, a talk step shows no text. It only waits for `BATTLE_PAUSE_MS`. */
  private pauseInBattle(): void {
    if (this.state !== State.WAITING) return;
    this.state = State.TAPPED;
    ManageBasis.PlayerLogic.sendPlayerLogPanel('sd-战斗');
    timer.once(BATTLE_PAUSE_MS, this, () => this.runNext());
  }

  private showTalk(row: GuideRow): void {
    const { PanelManage } = ManageBasis;
    if (this.isTalkOpen && PanelManage.IsPanelShow(P.GUIDE_DIALOG_TALK)) return;
    const [speaker, target = ''] = row.param.split(',');
    const [side, heroid] = speaker.split(':').map(Number);
    const record = PanelManage.getPanelUIParam(P.GUIDE_DIALOG_TALK)!;
    Object.assign(record, {
      type: row.type === T.GUIDE_TALKSMALL ? 1 : 0,
      side,
      heroid,
      talk: row.talk,
      audio: row.audio,
      maskAlpha: row.maskAlpha,
      com: findTarget(target),
      nextCallback: Callback.of(this, this.runNext),
      isGuideTalk: true,
    });
    this.isTalkOpen = true;
    // The previous speaker stays on the screen as the listener.
    PanelManage.showPanel(P.GUIDE_DIALOG_TALK, record, null, false, false);
    this.blockTaps(false);
  }

  private showTarget(row: GuideRow, sight: Sight): void {
    const hasTapped = this.state === State.TAPPED;
    if ((hasTapped || sight !== Sight.TARGET) && isAheadOf(row)) this.runNext();
    else if (hasTapped && this.idleTime < REACTION_MS) return;
    else if (sight === Sight.TARGET) this.pointAtTarget(row);
    else if (sight === Sight.NOTHING) this.waitForTarget(row);
    else this.hideStep();
  }

  private pointAtTarget(row: GuideRow): void {
    if (this.taps >= MAX_TAPS) {
      this.refused();
      return;
    }
    this.resetTimeout();
    this.blockTaps(false);
    const { PanelManage } = ManageBasis;
    const target = findTarget(row.param);
    if (PanelManage.IsPanelShow(P.GUIDE_DIALOG_MASK)) PanelManage.getPanelById(P.GUIDE_DIALOG_MASK)?.action(target);
    else openPanel(P.GUIDE_DIALOG_MASK, { ...maskOf(row), com: target, tapped: () => this.onTargetTapped() });
  }

  private waitForTarget({ param }: GuideRow): void {
    this.hidePanel();
    this.blockTaps(this.idleTime < LONGEST_BLOCK_MS);
    if (this.idleTime < MISSING_TARGET_MS) return;
    if (hasNothingToClaim(param)) this.runNext();
    else this.lost();
  }

  private onTargetTapped(): void {
    this.state = State.TAPPED;
    this.taps++;
    this.resetTimeout();
  }

  private askName(row: GuideRow): void {
    if (ManageBasis.PanelManage.IsPanelShow(P.GUIDE_INPUT_NAME)) return;
    this.blockTaps(false);
    openPanel(P.GUIDE_INPUT_NAME, { maskAlpha: row.maskAlpha, nextCallback: Callback.of(this, this.runNext) });
  }

  /** Waits for the end of a battle, or of an animation on the map, during which taps are blocked. */
  private waitForBattle({ scene, next }: GuideRow, sight: Sight): void {
    const isShow = scene !== BATTLE_SCENE;
    this.blockTaps(isShow);
    if (sight === Sight.BATTLE || ManageBasis.PanelManage.IsPanelShow(P.CITY_WAR_RESULT)) {
      this.hasFought = true;
      this.resetTimeout();
    } else if (this.hasFought) {
      // The battle was left without an event that reports its end. Continue with the first step outside the battle.
      if (this.idleTime > REACTION_MS)
        this.runNextIfWon(stepsFrom(next).find(({ scene: at }) => at !== BATTLE_SCENE)?.step);
    } else if (this.idleTime > (isShow ? LONGEST_ANIMATION_MS : MISSING_BATTLE_MS)) this.lost();
  }

  private openPanelOf(row: GuideRow): void {
    const { PanelManage, classes } = ManageBasis;
    const [id, ...fields] = row.param.split(':');
    const panel = Number(id) as P;
    if (this.state === State.WAITING) {
      this.state = State.TAPPED;
      this.blockTaps(false);
      const hasNothing =
        (panel === P.ACTIVITY_PAY_FIRST && !classes.ActivityLogic.isPayFirst()) ||
        (panel === P.SERVER_MISSION_POP && !classes.ServerMissionLogic.inst.isFirstRound());
      if (hasNothing) this.runNext();
      else openPanel(panel, Object.fromEntries(fields.map((field) => field.split('|'))));
    } else if (row.type === T.GUIDE_SHOWPANEL || !PanelManage.IsPanelShow(panel)) this.runNext();
  }

  private runAction(row: GuideRow): void {
    this.state = State.TAPPED;
    const { PanelManage, WorldMap, classes } = ManageBasis;
    if (row.type === T.GUIDE_CAMERA_MOVE) {
      this.hidePanel();
      const go = () => this.runNext();
      if (row.param === 'MOVE_TO_MAX_CITY' && WorldMap.inst)
        WorldMap.inst.MoveToCity(classes.WorldMapData.getMaxCityId(), true, go);
      else go();
      return;
    }
    const [method, hero] = row.param.split(':');
    const window = PanelManage.getPanelById(P.HERO_CAMP_UI, false);
    if (row.type === T.GUIDE_DO_METHOD && method === 'junmpToHero') window?.junmpToHero(Number(hero));
    else report(`the tutorial cannot show step ${row.step}`);
    this.runNext();
  }

  // The end of a step

  /** Called when a feature has finished what the step asked for. */
  private eventRunNext(panelId = 0): void {
    const row = this.m_guideData;
    if (!row || this.state === State.DONE || !this.isAwaited(row)) return;
    if (panelId === P.MAP_HEROFIGHTING && row.param !== `${P.MAP_CITYOPERATIONG}:btn_hero`) return;
    if (panelId === P.CITY_WAR_DLG && row.param !== `${P.MAP_CITYOPERATIONG}:btn_war`) return;
    if (row.action === 'delay_CityShow') return;
    if (row.arrow) ManageBasis.PlayerLogic.sendPlayerLogPanel(row.arrow);
    this.state = State.OVER;
    this.checkScreen();
  }

  private isAwaited(row: GuideRow): boolean {
    if (isPointing(row)) return this.state === State.TAPPED;
    return (
      row.type === T.GUIDE_BATT_VALUE || (row.type === T.GUIDE_BATTLE && (this.hasFought || row.scene !== BATTLE_SCENE))
    );
  }

  private eventCityShowCompeleted(): void {
    if (this.m_guideData?.action === 'delay_CityShow' && this.state === State.TAPPED) this.runNext();
  }

  /**
   * Ends the step. If the next step takes place in a window that opens only after a victory, gives the lesson up after
   * a defeat.
   */
  private runNextIfWon(next?: number): void {
    const after = rowOf(next ?? 0);
    const isLost =
      this.m_guideData?.scene === BATTLE_SCENE &&
      !!after &&
      isInWindow(after) &&
      !ManageBasis.PanelManage.IsPanelShow(after.param.split(':')[0]);
    if (isLost) this.refused();
    else this.runNext(next);
  }

  private runSuccess(tag = ''): void {
    if (!this.m_guideData || this.isSaved || tag === 'GuideMask') return;
    this.isSaved = true;
    GuideLogic.senRecord(this.m_guideData);
  }

  private runNext(next = this.m_guideData?.next ?? 0): void {
    const row = this.m_guideData;
    if (!row || this.state === State.DONE) return;
    this.state = State.DONE;
    this.runSuccess();
    doActionThird(row.action);
    if (rowOf(next)?.type !== T.GUIDE_TALK) this.hidePanel();
    this.blockTaps(true);
    timer.once(row.delay, this, this.end, [next]);
  }
}

const maskOf = ({ param, arrow, maskAlpha, action, step }: GuideRow) => ({ param, arrow, maskAlpha, action, step });
