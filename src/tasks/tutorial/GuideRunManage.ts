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
const LOOK_EVERY = 100;
/** After a tap that led to nothing the player is shown the place again. */
const TAP_AGAIN = 1500;
/** Then it cannot be done now. */
const MOST_TAPS = 3;
/** What has not come by then will not come. */
const MISSING = 2500;
const NO_BATTLE = 5000;
/** A march or a rush through the city takes its time. */
const LONGEST_SHOW = 20_000;
/** Nothing keeps the player from playing for longer than this. */
const LONGEST_BLOCK = 1000;
const BATTLE_PAUSE = 300;
const TALKS = [T.GUIDE_TALK, T.GUIDE_TALKSMALL];

enum State {
  /** Its scene comes first. */
  ENTERING,
  WAITING,
  /** The player has done what he was shown; the feature says when it is over. */
  TAPPED,
  /** The feature has said so; what lies over it is looked at first. */
  OVER,
  DONE,
}

/**
 * Shows one step of the tutorial and waits for its end. Ten times a second it looks at the screen and does what is
 * missing, so that a refusal, a slow file or another window delays a step and loses nothing.
 */
export class GuideRunManage {
  m_guideData: GuideRow | null = null;
  private state = State.DONE;
  private end: (next: number) => void = () => {};
  private isUp = false;
  private isSaved = false;
  private hasFought = false;
  /** The code of the shown war is on its way. */
  private isWarLoading = false;
  private isBlocked = false;
  private taps = 0;
  /** Since then nothing has happened that a step could wait for. */
  private calmSince = 0;
  /** The newest panel before the player chose how to improve after a defeat; none when he has closed what it opened. */
  private beforeChoice = Infinity;

  /** `lost` hears of a step that cannot be shown, `refused` of one whose target does nothing. */
  constructor(
    private readonly lost: () => void,
    private readonly refused: () => void,
  ) {
    const on = (type: E, method: (...data: never[]) => void) => GameEventManager.on(type, this, method, []);
    on(E.GUIDE_STEP_SUCCESS, this.runSuccess);
    on(E.GUIDE_STEP_SUCCESSANDNEXT, this.eventRunNext);
    on(E.HOME_MAP_PLAY_GUIDE_ANI_END, this.eventRunNext);
    // The wide land is ready. Later it only puts its things up anew.
    GameEventManager.once(E.RMAP_GUIDE_RES_UPDATA, this, this.eventRunNext, []);
    on(E.SHOW_CITY_COMPELETED, this.eventCityShowCompeleted);
    on(E.BATTLE_LOSE_CHOICE, () => void (this.beforeChoice = ManageBasis.PanelManage.newest));
    // Features raise it as well, and leave the end to the tutorial.
    on(E.GUIDE_SHOW_MASK, () => void (this.isBlocked = true));
    on(E.GUIDE_HIDE_MASK, () => void (this.isBlocked = false));
    timer.loop(LOOK_EVERY, this, this.look);
  }

  clear(): void {
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
    this.state = State.DONE;
    this.hidePanel();
    this.block(false);
  }

  run(row: GuideRow, end: (next: number) => void): void {
    this.m_guideData = row;
    this.end = end;
    this.isUp = false;
    this.isSaved = false;
    // One battle may go on through several steps.
    this.hasFought &&= row.scene === BATTLE_SCENE;
    this.isWarLoading = false;
    this.taps = 0;
    this.state = State.ENTERING;
    this.calm();
    SysGameConfig.GUIDE_CURSTEPID = row.step;
    SysGameConfig.GUIDE_ACTION = row.action;
    GameEventManager.event(E.GUIDE_PLAY);
    doActionFirst(row.action);
    this.look();
  }

  hidePanel(): void {
    const { PanelManage } = ManageBasis;
    PanelManage.hidePanel(P.GUIDE_DIALOG_MASK);
    PanelManage.hidePanel(P.GUIDE_INPUT_NAME);
    if (PanelManage.getPanelById(P.GUIDE_DIALOG_TALK, false)?.isOfTutorial) PanelManage.hidePanel(P.GUIDE_DIALOG_TALK);
    this.isUp = false;
  }

  // The look at the screen

  private look(): void {
    const row = this.m_guideData;
    if (!row || this.state === State.DONE) return;
    if (!ManageBasis.PanelManage.hasWindowAfter(this.beforeChoice)) this.beforeChoice = Infinity;
    const hasTapped = this.state === State.TAPPED;
    const pointsNow = isPointing(row) && (hasTapped || this.state === State.WAITING);
    const sight = whatPlayerSees(pointsNow ? row.param : '', hasTapped || row.scene === BATTLE_SCENE);
    if (sight === Sight.NOTICE) this.stepAside();
    else if (sight === Sight.LOADING || this.isWarLoading) this.calm();
    else if (this.state === State.OVER) this.goOn(row.next);
    else if (hasTapped) this.show(row, sight);
    else if (isOnMap(row) && (sight === Sight.BATTLE || this.isBusy())) this.stepAside();
    else this.lead(row, sight);
  }

  /** With prizes, or with what he has chosen after a defeat: the step would begin by closing them. */
  private isBusy(): boolean {
    return this.state === State.ENTERING && (ManageBasis.PanelManage.isShowingPrizes || this.beforeChoice < Infinity);
  }

  /** To what a step shows, unless the player has done without it what it is for. */
  private lead(row: GuideRow, sight: Sight): void {
    const claim = claimOfWhatIsDone(row);
    if (claim) this.runNext(claim);
    else if (this.state === State.WAITING) this.show(row, sight);
    else if (this.enter(row)) this.look();
  }

  /** The player has something else before him, and all the time that he wants for it. */
  private stepAside(): void {
    this.hidePanel();
    this.block(false);
    this.calm();
  }

  private calm(): void {
    this.calmSince = timer.now;
  }

  private get calmFor(): number {
    return timer.now - this.calmSince;
  }

  /** Keeps presses from what lies below. */
  private block(on: boolean): void {
    if (on === this.isBlocked) return;
    this.isBlocked = on;
    GameEventManager.event(on ? E.GUIDE_SHOW_MASK : E.GUIDE_HIDE_MASK);
  }

  /** True when the player stands where the step happens. */
  private enter(row: GuideRow): boolean {
    const { SceneManage, PlayerLogic, classes } = ManageBasis;
    if (isOnMap(row)) ManageBasis.PanelManage.hideAllNoMainUI();
    const scene = SCENES[row.scene];
    if (scene && scene !== SceneManage.CurrSceneID) {
      if (!SceneManage.changeScene(scene) && this.calmFor > MISSING) this.lost();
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
    this.calm();
    return true;
  }

  private show(row: GuideRow, sight: Sight): void {
    if (row.scene === BATTLE_SCENE && row.type === T.GUIDE_TALK) this.pause();
    else if (TALKS.includes(row.type)) this.talk(row);
    else if (isPointing(row)) this.point(row, sight);
    else if (row.type === T.GUIDE_REGISTER_NAME) this.askName(row);
    else if (row.type === T.GUIDE_BATTLE || row.type === T.GUIDE_BATT_VALUE) this.watch(row, sight);
    else if (row.type === T.GUIDE_SHOWPANEL || row.type === T.GUIDE_SHOWPANEL_HIDEMASK) this.openPanelOf(row);
    else if (this.state === State.WAITING) this.act(row);
  }

  // What steps show

  /** Nobody speaks while a battle goes on: it only catches its breath. */
  private pause(): void {
    if (this.state !== State.WAITING) return;
    this.state = State.TAPPED;
    ManageBasis.PlayerLogic.sendPlayerLogPanel('sd-战斗');
    timer.once(BATTLE_PAUSE, this, () => this.runNext());
  }

  private talk(row: GuideRow): void {
    const { PanelManage } = ManageBasis;
    if (this.isUp && PanelManage.IsPanelShow(P.GUIDE_DIALOG_TALK)) return;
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
    this.isUp = true;
    // Who spoke before stays on the screen and listens.
    PanelManage.showPanel(P.GUIDE_DIALOG_TALK, record, null, false, false);
    this.block(false);
  }

  private point(row: GuideRow, sight: Sight): void {
    const hasTapped = this.state === State.TAPPED;
    if ((hasTapped || sight !== Sight.TARGET) && isAheadOf(row)) this.runNext();
    else if (hasTapped && this.calmFor < TAP_AGAIN) return;
    else if (sight === Sight.TARGET) this.pointAtTarget(row);
    else if (sight === Sight.NOTHING) this.waitForTarget(row);
    else this.stepAside();
  }

  private pointAtTarget(row: GuideRow): void {
    if (this.taps >= MOST_TAPS) {
      this.refused();
      return;
    }
    this.calm();
    this.block(false);
    const { PanelManage } = ManageBasis;
    const target = findTarget(row.param);
    if (PanelManage.IsPanelShow(P.GUIDE_DIALOG_MASK)) PanelManage.getPanelById(P.GUIDE_DIALOG_MASK)?.action(target);
    else openPanel(P.GUIDE_DIALOG_MASK, { ...maskOf(row), com: target, tapped: () => this.tapped() });
  }

  private waitForTarget({ param }: GuideRow): void {
    this.hidePanel();
    this.block(this.calmFor < LONGEST_BLOCK);
    if (this.calmFor < MISSING) return;
    if (hasNothingToClaim(param)) this.runNext();
    else this.lost();
  }

  private tapped(): void {
    this.state = State.TAPPED;
    this.taps++;
    this.calm();
  }

  private askName(row: GuideRow): void {
    if (ManageBasis.PanelManage.IsPanelShow(P.GUIDE_INPUT_NAME)) return;
    this.block(false);
    openPanel(P.GUIDE_INPUT_NAME, { maskAlpha: row.maskAlpha, nextCallback: Callback.of(this, this.runNext) });
  }

  /** A battle, or a short show on the map, during which nothing else can be done. */
  private watch({ scene, next }: GuideRow, sight: Sight): void {
    const isShow = scene !== BATTLE_SCENE;
    this.block(isShow);
    if (sight === Sight.BATTLE || ManageBasis.PanelManage.IsPanelShow(P.CITY_WAR_RESULT)) {
      this.hasFought = true;
      this.calm();
    } else if (this.hasFought) {
      // It was left without a word: nothing more of it is to be seen.
      if (this.calmFor > TAP_AGAIN) this.goOn(stepsFrom(next).find(({ scene: at }) => at !== BATTLE_SCENE)?.step);
    } else if (this.calmFor > (isShow ? LONGEST_SHOW : NO_BATTLE)) this.lost();
  }

  private openPanelOf(row: GuideRow): void {
    const { PanelManage, classes } = ManageBasis;
    const [id, ...fields] = row.param.split(':');
    const panel = Number(id) as P;
    if (this.state === State.WAITING) {
      this.state = State.TAPPED;
      this.block(false);
      const hasNothing =
        (panel === P.ACTIVITY_PAY_FIRST && !classes.ActivityLogic.isPayFirst()) ||
        (panel === P.SERVER_MISSION_POP && !classes.ServerMissionLogic.inst.isFirstRound());
      if (hasNothing) this.runNext();
      else openPanel(panel, Object.fromEntries(fields.map((field) => field.split('|'))));
    } else if (row.type === T.GUIDE_SHOWPANEL || !PanelManage.IsPanelShow(panel)) this.runNext();
  }

  private act(row: GuideRow): void {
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

  /** A feature has done what the player was led to. */
  private eventRunNext(panelId = 0): void {
    const row = this.m_guideData;
    if (!row || this.state === State.DONE || !this.isAwaited(row)) return;
    if (panelId === P.MAP_HEROFIGHTING && row.param !== `${P.MAP_CITYOPERATIONG}:btn_hero`) return;
    if (panelId === P.CITY_WAR_DLG && row.param !== `${P.MAP_CITYOPERATIONG}:btn_war`) return;
    if (row.action === 'delay_CityShow') return;
    if (row.arrow) ManageBasis.PlayerLogic.sendPlayerLogPanel(row.arrow);
    this.state = State.OVER;
    this.look();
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

  /** Only a victory opens the window in which some lessons go on. */
  private goOn(next?: number): void {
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
    this.block(true);
    timer.once(row.delay, this, this.end, [next]);
  }
}

const maskOf = ({ param, arrow, maskAlpha, action, step }: GuideRow) => ({ param, arrow, maskAlpha, action, step });
