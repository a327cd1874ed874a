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
import { bringIntoView } from './bringIntoView';
import { TalkType } from './GuideDialogTalkData';
import {
  doActionFirst as runActionBeforeScene,
  doActionSecond as runActionInScene,
  doActionThird as runActionAtEnd,
} from './actions';
import { claimOfWhatIsDone, isAheadOf } from './detours';
import { GuideLogic, type GuideRow } from './GuideLogic';
import { GuideType as T } from './GuideType';
import { Sight, whatPlayerSees } from './sight';
import { BATTLE_SCENE, isInWindow, isOnMap, isPointing, rowOf, stepsFrom } from './steps';
import { hasNothingToClaim } from './targetKinds';
import { findTarget } from './targets';

/** Scenes by the value of the column `scene`. Other values do not change the scene. */
const SCENES: Record<number, SceneType | undefined> = { 1: SceneType.WMAP, 2: SceneType.HOME, 3: SceneType.RMAP };
/** `param` of the step that shows the first battle of the game. */
const FIRST_BATTLE = '1001';
/** `param` of the step that shows a war for a city. */
const CITY_WAR = '1002';
/** Armies that fight in the first battle. */
const FIRST_ATTACKER = 1;
const FIRST_DEFENDER = 2;
const MS_BETWEEN_CHECKS = 100;
/**
 * Milliseconds in which a feature must react to a tap on the step's target. After that the tutorial points at the
 * target again.
 */
const REACTION_MS = 1500;
/** Number of taps without effect after which the step is given up. */
const MAX_TAPS = 3;
/** Milliseconds after which a step fails if its target is missing or its scene can't be entered. */
const STUCK_MS = 2500;
const MISSING_BATTLE_MS = 5000;
/** Milliseconds that an animation on a map may take, such as a march or a camera move through the city. */
const LONGEST_ANIMATION_MS = 20_000;
/** Milliseconds for which taps are blocked at most while a target is missing. */
const LONGEST_BLOCK_MS = 1000;
const BATTLE_PAUSE_MS = 300;
const TALKS = [T.GUIDE_TALK, T.GUIDE_TALKSMALL];
const PANELS = [T.GUIDE_SHOWPANEL, T.GUIDE_SHOWPANEL_HIDEMASK];

enum State {
  /** The scene of the step must be entered first. */
  ENTERING,
  /** The scene has been entered, but the step has not begun. */
  READY,
  /** The player has tapped the target, or the step runs by itself. An event of the feature ends the step. */
  RUNNING,
  /** The player has done what the step asks for. The step ends when he has closed all notices. */
  ACCOMPLISHED,
  /** The next step begins after a delay, or the tutorial is over. */
  ENDED,
}

/**
 * Shows one step of the tutorial and waits for its end. A step is a row of the table Guide: it lets a hero say a text,
 * asks the player to tap an object, or waits for a battle, for example.
 *
 * `checkScreen` runs ten times a second, and continues from what the player sees, so a refused request, a slow file or
 * another window only delays the step. It first leads the player to the scene of the step (`enterScene`), then shows
 * the step (`showStep`), and waits until its feature reports the end (`eventRunNext`). `runNext` ends the step, and
 * `GuideMain` starts the next one.
 */
export class GuideRunManage {
  m_guideData: GuideRow | null = null;
  private state = State.ENDED;
  private beginNext: (next: number) => void = () => {};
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
   * After a defeat, the player may choose how to improve, which opens a panel. Order number of the panel opened last
   * before that (`PanelManage.lastOpened`); null when he has closed the panel of his choice.
   */
  private lastPanelBeforeChoice: number | null = null;

  /**
   * `retryStep` is called when a step can't be shown. `skipRefusedStep` is called when the player can't finish it, for
   * example because its target does not react to taps.
   */
  constructor(
    private readonly retryStep: () => void,
    private readonly skipRefusedStep: () => void,
  ) {
    const on = (type: E, method: (...data: never[]) => void) => GameEventManager.on(type, this, method, []);
    on(E.GUIDE_STEP_SUCCESS, this.runSuccess);
    on(E.GUIDE_STEP_SUCCESSANDNEXT, this.eventRunNext);
    on(E.HOME_MAP_PLAY_GUIDE_ANI_END, this.eventRunNext);
    // The first event means that the field map is ready. Later ones only redraw its objects.
    GameEventManager.once(E.RMAP_GUIDE_RES_UPDATA, this, this.eventRunNext, []);
    on(E.SHOW_CITY_COMPELETED, this.eventCityShowCompeleted);
    on(E.BATTLE_LOSE_CHOICE, () => void (this.lastPanelBeforeChoice = ManageBasis.PanelManage.lastOpened));
    // Features outside the tutorial block taps too, and rely on the tutorial to unblock them.
    on(E.GUIDE_SHOW_MASK, () => void (this.isBlocked = true));
    on(E.GUIDE_HIDE_MASK, () => void (this.isBlocked = false));
    timer.loop(MS_BETWEEN_CHECKS, this, this.checkScreen);
  }

  /** Called at the end of the tutorial. */
  clear(): void {
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
    this.state = State.ENDED;
    this.hidePanel();
    this.blockTaps(false);
  }

  /** Starts a step. At its end, `beginNext` is called with the id of the step that follows. */
  run(row: GuideRow, beginNext: (next: number) => void): void {
    this.m_guideData = row;
    this.beginNext = beginNext;
    this.state = State.ENTERING;
    this.isTalkOpen = false;
    this.isSaved = false;
    this.isWarLoading = false;
    this.taps = 0;
    // A battle may continue through several steps, and the last one must know that it has begun.
    const isInBattle = row.scene === BATTLE_SCENE;
    if (!isInBattle) this.hasFought = false;
    this.resetTimeout();

    SysGameConfig.GUIDE_CURSTEPID = row.step;
    SysGameConfig.GUIDE_ACTION = row.action;
    GameEventManager.event(E.GUIDE_PLAY);
    // A step can have an action, which runs now, in the scene of the step or at its end.
    runActionBeforeScene(row.action);
    this.checkScreen();
  }

  /** Hides the panels of the tutorial. Other features use the talk panel too, so their texts stay open. */
  hidePanel(): void {
    const { PanelManage } = ManageBasis;
    PanelManage.hidePanel(P.GUIDE_DIALOG_MASK);
    PanelManage.hidePanel(P.GUIDE_INPUT_NAME);
    const isTutorialTalk = PanelManage.getPanelById(P.GUIDE_DIALOG_TALK, false)?.isOfTutorial;
    if (isTutorialTalk) PanelManage.hidePanel(P.GUIDE_DIALOG_TALK);
    this.isTalkOpen = false;
  }

  // Checking the screen

  /** Called ten times a second. Continues the step of the tutorial from what the player sees now. */
  private checkScreen(): void {
    const row = this.m_guideData;
    if (!row || this.state === State.ENDED) return;
    // After a defeat, the player may have opened a panel to improve. Forgets this when he has closed it.
    const { lastPanelBeforeChoice: lastPanel } = this;
    const isChoiceOpen = lastPanel !== null && ManageBasis.PanelManage.hasWindowSince(lastPanel);
    if (!isChoiceOpen) this.lastPanelBeforeChoice = null;

    const sight = this.sightDuring(row);
    const isLoading = sight === Sight.LOADING || this.isWarLoading;
    // The player closes notices, such as his new level, before the tutorial continues.
    if (sight === Sight.NOTICE) this.hideStep();
    // The time limit of the step does not include loading.
    else if (isLoading) this.resetTimeout();
    else if (this.state === State.ACCOMPLISHED) this.runNextIfWon(row.next);
    else if (this.state === State.RUNNING) this.showStep(row, sight);
    else this.leadToTarget(row, sight);
  }

  /** What the player sees during a step: the object that he must tap, a battle, another window, or a loading screen. */
  private sightDuring(row: GuideRow): Sight {
    const hasTapped = this.state === State.RUNNING;
    // Before the scene of the step is open, its target cannot be there.
    const isSceneOpen = hasTapped || this.state === State.READY;
    const target = isPointing(row) && isSceneOpen ? row.param : '';
    // After a tap or in a battle, the step may depend on a reply of the server: waiting for it counts as loading.
    const awaitsReplies = hasTapped || row.scene === BATTLE_SCENE;
    return whatPlayerSees(target, awaitsReplies);
  }

  /**
   * Leads the player to the object that he must tap in this step. If he has already accomplished the mission, continues
   * with the step that claims it.
   */
  private leadToTarget(row: GuideRow, sight: Sight): void {
    // A step on a map must not interrupt a battle, and must not close the player's rewards or the panel that he has
    // chosen after a defeat.
    const isReading = ManageBasis.PanelManage.isShowingPrizes || this.lastPanelBeforeChoice !== null;
    const isPlayerBusy = sight === Sight.BATTLE || (this.state === State.ENTERING && isReading);
    if (isOnMap(row) && isPlayerBusy) {
      this.hideStep();
      return;
    }
    const claimStep = claimOfWhatIsDone(row);
    if (claimStep) this.runNext(claimStep);
    else if (this.state === State.READY) this.showStep(row, sight);
    else this.enterScene(row);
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

  /** Begins the step if the player is in its scene. Otherwise leads him there. */
  private enterScene(row: GuideRow): void {
    if (isOnMap(row)) ManageBasis.PanelManage.hideAllNoMainUI();
    const scene = SCENES[row.scene];
    const isInScene = !scene || scene === ManageBasis.SceneManage.CurrSceneID;
    if (isInScene) {
      this.beginStep(row);
      this.checkScreen();
      return;
    }
    // Each check repeats a refused change. If that does not help, the tutorial resumes at its last save point.
    const isRefused = !ManageBasis.SceneManage.changeScene(scene);
    const isStuck = isRefused && this.idleTime > STUCK_MS;
    if (isStuck) this.retryStep();
  }

  /** Called once, in the scene of the step: starts the battle that it shows, or brings its target into view. */
  private beginStep(row: GuideRow): void {
    this.state = State.READY;
    if (row.scene === BATTLE_SCENE) this.hidePanel();
    if (row.param === FIRST_BATTLE) this.startFirstBattle();
    if (row.param === CITY_WAR) this.startCityWar();
    runActionInScene(row.action);
    bringIntoView(row.param);
    this.resetTimeout();
  }

  /** Starts the first battle, which the player only watches. A client in review by an app store skips it. */
  private startFirstBattle(): void {
    ManageBasis.PlayerLogic.sendPlayerLogPanel('sd-第一场假战斗');
    const guide = true;
    if (GameConfig.iosVerifyOther) this.runNext();
    else ManageBasis.classes.CampaginLogic.instBattleReq(FIRST_ATTACKER, FIRST_DEFENDER, guide);
  }

  /** Simulates a war for a city. The step waits until the code of the war has loaded. */
  private startCityWar(): void {
    ManageBasis.PlayerLogic.sendPlayerLogPanel('sd-精英攻城');
    const { charName, playerUid } = CharData;
    const war = ManageBasis.classes.CityWarSim.initSim([SysGameConfig.GUIDE_CITYWARD_HEROTEAM_ID, charName, playerUid]);
    this.isWarLoading = true;
    void war.then((sim) => {
      this.isWarLoading = false;
      const hasFailed = !sim;
      if (hasFailed) this.retryStep();
    });
    // The player may tap during the war.
    GameEventManager.event(E.GUIDE_HIDE_MASK);
  }

  /** Shows the step in the way of its type. Called repeatedly, until the step ends. */
  private showStep(row: GuideRow, sight: Sight): void {
    if (row.scene === BATTLE_SCENE && row.type === T.GUIDE_TALK) this.pauseInBattle();
    else if (TALKS.includes(row.type)) this.showTalk(row);
    else if (isPointing(row)) this.showTarget(row, sight);
    else if (row.type === T.GUIDE_REGISTER_NAME) this.askName(row);
    else if (row.type === T.GUIDE_BATTLE || row.type === T.GUIDE_BATT_VALUE) this.waitForBattle(row, sight);
    else if (PANELS.includes(row.type)) this.showPanelOf(row);
    else if (this.state === State.READY) this.runAction(row);
  }

  // Showing the step, by its type

  /** In a battle, a talk step shows no text. It only waits for `BATTLE_PAUSE_MS`. */
  private pauseInBattle(): void {
    if (this.state !== State.READY) return;
    this.state = State.RUNNING;
    ManageBasis.PlayerLogic.sendPlayerLogPanel('sd-战斗');
    timer.once(BATTLE_PAUSE_MS, this, () => this.runNext());
  }

  /** Lets a hero say the text of the step. A tap continues the tutorial. */
  private showTalk(row: GuideRow): void {
    const { PanelManage } = ManageBasis;
    if (this.isTalkOpen && PanelManage.IsPanelShow(P.GUIDE_DIALOG_TALK)) return;

    const record = PanelManage.getPanelUIParam(P.GUIDE_DIALOG_TALK)!;
    const { type, param, talk, audio, maskAlpha } = row;
    // "side:hero", or "side:hero,address" with the object that the text is about.
    const [speaker, target = ''] = param.split(',');
    const [side, heroid] = speaker.split(':').map(Number);
    Object.assign(record, {
      type: type === T.GUIDE_TALKSMALL ? TalkType.TIP : TalkType.SPEECH,
      side,
      heroid,
      talk,
      audio,
      maskAlpha,
      com: findTarget(target),
      nextCallback: Callback.of(this, this.runNext),
      isGuideTalk: true,
    });

    this.isTalkOpen = true;
    // An open panel is not closed first, so that the previous speaker stays on the screen as the listener.
    const [secOpenHide, secTransHide] = [false, false];
    PanelManage.showPanel(P.GUIDE_DIALOG_TALK, record, null, secOpenHide, secTransHide);
    this.blockTaps(false);
  }

  /** Points at the target of the step until the player has tapped it and its feature has reacted. */
  private showTarget(row: GuideRow, sight: Sight): void {
    const hasTapped = this.state === State.RUNNING;
    const seesTarget = sight === Sight.TARGET;
    if (!hasTapped && seesTarget) {
      this.pointAtTarget(row);
      return;
    }
    // The player already sees what the next steps point at: the feature has reacted to his tap, or he has done this
    // step without the tutorial's help.
    if (isAheadOf(row)) {
      this.runNext();
      return;
    }
    const awaitsReaction = hasTapped && this.idleTime < REACTION_MS;
    if (awaitsReaction) return;

    // The player's tap had no effect, or he does not see the target.
    const isPlayerBusy = sight !== Sight.NOTHING;
    if (seesTarget) this.pointAtTarget(row);
    else if (isPlayerBusy) this.hideStep();
    else this.waitForTarget(row);
  }

  /** Dims the screen except the target. Gives the step up if the target has not reacted to several taps. */
  private pointAtTarget(row: GuideRow): void {
    if (this.taps >= MAX_TAPS) {
      this.skipRefusedStep();
      return;
    }
    this.resetTimeout();
    this.blockTaps(false);
    const { PanelManage } = ManageBasis;
    const target = findTarget(row.param);
    // The target may have moved since the last check.
    if (PanelManage.IsPanelShow(P.GUIDE_DIALOG_MASK)) PanelManage.getPanelById(P.GUIDE_DIALOG_MASK)?.action(target);
    else {
      const { param, arrow, maskAlpha, action, step } = row;
      const tapped = () => {
        this.state = State.RUNNING;
        this.taps++;
        this.resetTimeout();
      };
      openPanel(P.GUIDE_DIALOG_MASK, { param, arrow, maskAlpha, action, step, com: target, tapped });
    }
  }

  /** The target is not on the screen yet: blocks taps for a moment. After `STUCK_MS`, the step fails. */
  private waitForTarget({ param }: GuideRow): void {
    this.hidePanel();
    this.blockTaps(this.idleTime < LONGEST_BLOCK_MS);
    if (this.idleTime < STUCK_MS) return;
    if (hasNothingToClaim(param)) this.runNext();
    else this.retryStep();
  }

  private askName(row: GuideRow): void {
    if (ManageBasis.PanelManage.IsPanelShow(P.GUIDE_INPUT_NAME)) return;
    this.blockTaps(false);
    openPanel(P.GUIDE_INPUT_NAME, { maskAlpha: row.maskAlpha, nextCallback: Callback.of(this, this.runNext) });
  }

  /**
   * Waits for the end of a battle or, outside the battle scene, of an animation on the map. Usually, an event reports
   * the end, and the step ends there. This function continues the tutorial if the event is missing.
   */
  private waitForBattle({ scene, next }: GuideRow, sight: Sight): void {
    const isAnimation = scene !== BATTLE_SCENE;
    this.blockTaps(isAnimation);
    // A war for a city lasts until the player has closed its result.
    const isFighting = sight === Sight.BATTLE || ManageBasis.PanelManage.IsPanelShow(P.CITY_WAR_RESULT);
    if (isFighting) {
      this.hasFought = true;
      this.resetTimeout();
      return;
    }

    const { idleTime: waitedMs, hasFought: isBattleOver } = this;
    if (isBattleOver) {
      const mayEventStillArrive = waitedMs <= REACTION_MS;
      if (mayEventStillArrive) return;
      const stepAfterBattle = stepsFrom(next).find((row) => row.scene !== BATTLE_SCENE)?.step;
      this.runNextIfWon(stepAfterBattle);
      return;
    }
    // The battle has not begun, or the animation has not ended in time: resumes at the last save point.
    const longestWaitMs = isAnimation ? LONGEST_ANIMATION_MS : MISSING_BATTLE_MS;
    if (waitedMs > longestWaitMs) this.retryStep();
  }

  /** Opens the panel of the step. After that, each check of the screen finds out whether the step is over. */
  private showPanelOf(row: GuideRow): void {
    // "panel" or "panel:field|value:field|value", with the id of the panel and fields of its record.
    const [id, ...fields] = row.param.split(':');
    const panel = Number(id) as P;
    if (this.state === State.READY) {
      this.state = State.RUNNING;
      this.blockTaps(false);
      if (hasNothingToShow(panel)) this.runNext();
      else openPanel(panel, Object.fromEntries(fields.map((field) => field.split('|'))));
      return;
    }
    // The step ends at once, or when the player has closed the panel, depending on its type.
    const waitsForClosing = row.type === T.GUIDE_SHOWPANEL_HIDEMASK;
    if (!waitsForClosing || !ManageBasis.PanelManage.IsPanelShow(panel)) this.runNext();
  }

  /** Runs a step without a tap: a move of the camera, or the selection of a hero in the open window. */
  private runAction(row: GuideRow): void {
    this.state = State.RUNNING;
    if (row.type === T.GUIDE_CAMERA_MOVE) {
      this.hidePanel();
      const { WorldMap, classes } = ManageBasis;
      const isAnimated = true;
      // The next step begins when the camera has arrived.
      if (row.param === 'MOVE_TO_MAX_CITY' && WorldMap.inst)
        WorldMap.inst.MoveToCity(classes.WorldMapData.getMaxCityId(), isAnimated, () => this.runNext());
      else this.runNext();
      return;
    }
    // "junmpToHero:hero"
    const [method, hero] = row.param.split(':');
    const selectsHero = row.type === T.GUIDE_DO_METHOD && method === 'junmpToHero';
    if (selectsHero) ManageBasis.PanelManage.getPanelById(P.HERO_CAMP_UI, false)?.junmpToHero(Number(hero));
    else report(`the tutorial cannot show step ${row.step}`);
    this.runNext();
  }

  // The end of a step

  /** Called when a feature has finished what the step asked for. `panelId` is the panel that has reported this. */
  private eventRunNext(panelId = 0): void {
    const row = this.m_guideData;
    if (!row || this.state === State.ENDED) return;
    // `eventCityShowCompeleted` ends such a step.
    const endsWithCityShow = row.action === 'delay_CityShow';
    if (endsWithCityShow || !this.isAwaited(row) || isFromOtherPanel(panelId, row)) return;
    // The column has the side of the arrow, and may contain a text for the log.
    if (row.arrow) ManageBasis.PlayerLogic.sendPlayerLogPanel(row.arrow);
    this.state = State.ACCOMPLISHED;
    this.checkScreen();
  }

  /** Whether an event of a feature can end the step now. Otherwise the event belongs to something else. */
  private isAwaited(row: GuideRow): boolean {
    const hasTapped = this.state === State.RUNNING;
    if (isPointing(row)) return hasTapped;
    if (row.type === T.GUIDE_BATT_VALUE) return true;
    const isAnimation = row.scene !== BATTLE_SCENE;
    return row.type === T.GUIDE_BATTLE && (isAnimation || this.hasFought);
  }

  /** Called when the world map has shown newly unlocked cities. */
  private eventCityShowCompeleted(): void {
    if (this.m_guideData?.action === 'delay_CityShow' && this.state === State.RUNNING) this.runNext();
  }

  /**
   * Ends the step. If the next step takes place in a window that opens only after a victory, gives the lesson up after
   * a defeat.
   */
  private runNextIfWon(next?: number): void {
    const isBattle = this.m_guideData?.scene === BATTLE_SCENE;
    const nextRow = rowOf(next ?? 0);
    const neededPanel = nextRow && isInWindow(nextRow) ? nextRow.param.split(':')[0] : undefined;
    const isLost = isBattle && neededPanel !== undefined && !ManageBasis.PanelManage.IsPanelShow(neededPanel);
    if (isLost) this.skipRefusedStep();
    else this.runNext(next);
  }

  /** Saves the step once. With the tag "GuideMask", a feature only reports a tap, so the step is not finished yet. */
  private runSuccess(tag = ''): void {
    if (!this.m_guideData || this.isSaved || tag === 'GuideMask') return;
    this.isSaved = true;
    GuideLogic.senRecord(this.m_guideData);
  }

  /** Ends the step, and continues with step `next` after the delay that the table gives. */
  private runNext(next = this.m_guideData?.next ?? 0): void {
    const row = this.m_guideData;
    if (!row || this.state === State.ENDED) return;
    this.state = State.ENDED;
    this.runSuccess();
    runActionAtEnd(row.action);
    // Between two talks, the panel stays open with its heroes.
    const isTalkNext = rowOf(next)?.type === T.GUIDE_TALK;
    if (!isTalkNext) this.hidePanel();
    // Taps are blocked until the next step begins.
    this.blockTaps(true);
    timer.once(row.delay, this, this.beginNext, [next]);
  }
}

/** Whether the panel would be empty: the rewards of the first payment are claimed, or the server missions are over. */
function hasNothingToShow(panel: P): boolean {
  const { ActivityLogic, ServerMissionLogic } = ManageBasis.classes;
  return (
    (panel === P.ACTIVITY_PAY_FIRST && !ActivityLogic.isPayFirst()) ||
    (panel === P.SERVER_MISSION_POP && !ServerMissionLogic.inst.isFirstRound())
  );
}

/**
 * Two panels report whenever they are shown. Their report counts only if the step asks for the button that opens them.
 */
function isFromOtherPanel(panelId: number, row: GuideRow): boolean {
  const asksForButton = (name: string) => row.param === `${P.MAP_CITYOPERATIONG}:${name}`;
  if (panelId === P.MAP_HEROFIGHTING) return !asksForButton('btn_hero');
  return panelId === P.CITY_WAR_DLG && !asksForButton('btn_war');
}
