import { GameConfig } from '../../core/GameConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { lessonEnd } from '../../core/lessonEnd';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { GameUI } from '../../ui/framework/GameUI';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { doActionFirst, doActionSecond, doActionThird, undoActions } from './actions';
import { GuideLogic, type GuideRow } from './GuideLogic';
import { GuideRunManage } from './GuideRunManage';
import { PreLoadManage, TUTORIAL } from './PreLoadManage';
import { isFree } from './sight';
import { unwonFirstBattle, FIRST_SKIPPABLE_STEP, NO_STEP, stepToStartFor } from './starts';
import { rowOf, stepsFrom, hasNextStep } from './steps';

type FunctionRow = RowOf<typeof TemplateReader.FUNCTION_LV>;

/** Lesson about the war drum. Players without a drum skip it. */
const DRUM_LESSON = 4101;
/** Number of attempts to resume at a save point, after which the step is skipped. */
const MAX_ATTEMPTS = 3;
const MS_BETWEEN_CHECKS = 500;

/** Whether the player has finished the lesson to which the step belongs. */
const isLessonDone = (step: number) => CharData.GuideDone.includes(String(lessonEnd(step)));

/**
 * Runs the tutorial: decides which lesson starts, which step follows, where it resumes after a reload, and how it ends.
 */
export class GuideMain {
  private static _instance: GuideMain | null = null;
  /** Called after the intro video, when the first step has started. */
  static VideoShowHandler: Callback | null = null;

  /** Id of the current step. */
  m_curGuideId = 0;
  /** Steps to repeat after a reload, before the regular next step. */
  private stepsToRepeat: number[] = [];
  private runner: GuideRunManage | null = null;
  /** The last step that could not be shown, and how often it has failed in a row. */
  private lastFailure = { step: 0, times: 0 };
  /** The player's level when the lesson began. */
  private levelAtStart = 0;
  /** Transparent layer that blocks taps on the game between two steps. */
  private m_MASK: UiComponent | null = null;

  static get instance(): GuideMain {
    return (GuideMain._instance ??= new GuideMain());
  }

  private constructor() {
    GameEventManager.on(E.GUIDE_STEP_JUMP, this, this.skipLesson);
    GameEventManager.on(E.GUIDE_SHOW_MASK, this, this.showMASK);
    GameEventManager.on(E.GUIDE_OVER, this, this.guideOver);
    GameEventManager.on(E.GUIDE_OPEN, this, this.GuideOpen);
    // A connection that is lost between two steps ends the tutorial. After reconnecting, the tutorial resumes.
    GameEventManager.on(E.LOGIN_REGISTER_SUCCESS, this, () => this.isHaveGuide());
  }

  // Starting a lesson

  /**
   * Starts the first lesson for a new player and returns true. `onStarted` is called when its first step has started.
   * Returns false for other players, and undefined if no lesson may start, because the tutorial is off or already
   * running.
   */
  isFirstLogin(onStarted: Callback | null = null): boolean | undefined {
    const { guideValid: isTutorialOn } = GameConfig;
    if (!isTutorialOn || SysGameConfig.GUIDE_ONGOING) return undefined;
    const [firstStep] = TemplateReader.getTemplateArray(TemplateReader.GUIDE);
    const isNewPlayer = CharData.GuideStep === 0;
    if (!isNewPlayer || !firstStep) return false;
    SysGameConfig.GUIDE_ONGOING = true;
    this.guideStart();
    this.playVideo(firstStep.step, onStarted);
    return true;
  }

  /** Plays the intro video, then starts the step. A native app plays the video itself and calls `VideoShowRunGuide`. */
  private playVideo(step: number, onStarted: Callback | null): void {
    GuideMain.VideoShowHandler = onStarted;
    const isPlayedByApp = ManageBasis.SdkProcess.PlayVideo();
    if (isPlayedByApp) {
      QF_SoundManager.stopMusic();
      return;
    }
    openPanel(P.GUIDE_DIALOG_VIDEO, {
      guideStep: step,
      successCallback: Callback.of(null, () => {
        this.RunGuide(step);
        runVideoHandler();
      }),
    });
  }

  /** Called by the native app after its intro video. */
  static VideoShowRunGuide(this: void): void {
    QF_SoundManager.playerMusic(ManageBasis.SceneManage.CurrSceneID);
    const [firstStep] = TemplateReader.getTemplateArray(TemplateReader.GUIDE);
    if (firstStep) GuideMain.instance.RunGuide(firstStep.step);
    runVideoHandler();
  }

  /**
   * Resumes the saved lesson. If there is none, starts the lesson of a function that a new level has opened.
   * `lastLevel` is the player's level before that; undefined after reconnecting.
   */
  isHaveGuide(lastLevel?: number): void {
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) return;
    const mayResume = this.isFirstLogin() === false;
    if (!mayResume) return;
    const hasNewLevel = lastLevel !== undefined;
    // After reconnecting, a lesson that waits for open panels to close keeps waiting.
    if (!hasNewLevel && timer.isPending(this, this.openWhenFree)) return;
    if (!this.resumeSaved() && hasNewLevel) this.isNewGuide(lastLevel);
  }

  /**
   * Resumes an unfinished lesson at its last save point. Otherwise leads a player who has not won the first battle for
   * a city to that battle. Returns false if no step starts.
   */
  private resumeSaved(): boolean {
    const savedStep = rowOf(CharData.GuideStep);
    // The column `onreload` begins with the step at which the lesson resumes. Further steps to repeat can follow.
    const [resumeStep = 0, ...stepsToRepeat] = splitList(savedStep?.onreload).map(Number);
    // Only the last step of a lesson has no next step.
    const isLessonUnfinished = hasNextStep(resumeStep);
    if (isLessonUnfinished) {
      this.stepsToRepeat = stepsToRepeat;
      return this.start(resumeStep);
    }
    const battleStep = unwonFirstBattle();
    return battleStep > 0 && this.start(battleStep);
  }

  /** Starts the lesson of a function that the player has unlocked since `lastLevel`. */
  isNewGuide(lastLevel: number): void {
    this.checkGuide(this.getFunctionOpenArray(lastLevel));
  }

  /** Functions that the player has unlocked since `lastLevel`. */
  getFunctionOpenArray(lastLevel: number): FunctionRow[] {
    return TemplateReader.getTemplateArray(TemplateReader.FUNCTION_LV).filter(
      ({ lv }) => lv > lastLevel && lv <= CharData.lv,
    );
  }

  /**
   * Starts the first lesson about these functions that the player needs, and skips the lessons before it. With `run`
   * false, only skips these.
   */
  checkGuide(functions: readonly FunctionRow[], run = true): void {
    const withLesson = functions.filter(({ guideid }) => hasNextStep(guideid) && !isLessonDone(guideid));
    for (const { lv, guideid: lesson } of withLesson.sort((a, b) => a.lv - b.lv)) {
      // Lessons start only at the level that opens their function: a player who gains several levels at once skips
      // some.
      const isOfLowerLevel = lv < CharData.lv;
      const lacksDrum = lesson === DRUM_LESSON && !CharData.DrumLv;
      if (isOfLowerLevel || lacksDrum) {
        // Marks the lesson as done: `stepJump` skips the rest of the current lesson, from its current step on.
        this.m_curGuideId = lesson;
        this.stepJump();
        continue;
      }
      if (!run) return;
      // Saved before it starts, so that a player who leaves now gets the lesson at his next login.
      GuideLogic.saveStep(lesson);
      this.openWhenFree(lesson);
      return;
    }
  }

  /**
   * Starts the lesson when all panels are closed, because the player may be using another function that his new level
   * has opened.
   */
  private openWhenFree(step: number): void {
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) return;
    if (isFree()) this.GuideOpen(step);
    else timer.once(MS_BETWEEN_CHECKS, this, this.openWhenFree, [step]);
  }

  /** Called before the player gets a new level. Marks the drum lesson as done if he has no drum. */
  sendSaveGuide(lastLevel: number, newLevel: number): void {
    const newFunctions = TemplateReader.getTemplateArray(TemplateReader.FUNCTION_LV).filter(
      ({ lv }) => lv > lastLevel && lv <= newLevel,
    );
    const run = false;
    this.checkGuide(newFunctions, run);
  }

  /** Whether a lesson follows for a function that the player has unlocked since `lastLevel`. */
  haveNewGuide(lastLevel: number): boolean {
    return this.getFunctionOpenArray(lastLevel).some(({ guideid }) => !!rowOf(guideid) && !isLessonDone(guideid));
  }

  /** Starts a lesson. Its first step is saved at once: a player who leaves during this step resumes there. */
  GuideOpen(step: number): void {
    if (this.RunGuide(step)) GuideLogic.senRecord(rowOf(step)!);
  }

  // Running a lesson

  /** Starts a step. Returns false if the step is refused or replaced by another step. */
  RunGuide(step: number): boolean {
    return this.start(step) && this.m_curGuideId === step;
  }

  /**
   * Starts a step of the tutorial, or another one that must come first. Returns false if no step starts, for example
   * because the player has done this lesson.
   */
  private start(step: number): boolean {
    const isLoggedIn = ManageBasis.GameSocket.isConnected() && ManageBasis.SceneManage.CurrSceneID !== SceneType.LOGIN;
    if (!isLoggedIn) {
      this.guideOver();
      return false;
    }
    // Another step may have to come first, such as the way to the first battle. `NO_STEP` means that the player cannot
    // use the lesson now.
    const stepToStart = stepToStartFor(step);
    const isReplaced = stepToStart !== step;
    if (isReplaced) return stepToStart !== NO_STEP && this.start(stepToStart);
    const row = rowOf(step);
    if (!row) {
      report(`the tutorial has no step ${step}`);
      return false;
    }
    // Lessons that are done are not repeated, unless they lead the player to the first battle for a city.
    const { guideValid: isTutorialOn } = GameConfig;
    const mustWinFirstBattle = unwonFirstBattle() > 0;
    if (isTutorialOn && isLessonDone(step) && !mustWinFirstBattle) return false;

    if (!SysGameConfig.GUIDE_ONGOING || !this.runner) this.guideStart();
    SysGameConfig.GUIDE_ONGOING = true;
    this.m_curGuideId = step;
    PreLoadManage.loadCheck(TUTORIAL, step);
    this.showIcons(row.action);
    this.runner!.run(row, (next) => this.RunEndCallBack(next));
    return true;
  }

  /**
   * After a step with the action `hideFunIcon`, hides the icons at the top of the main interface until a later step
   * shows them.
   */
  private showIcons(action: string): void {
    if (action === 'showFunIcon' || action === 'showFunIconAndFire') {
      GameEventManager.event(E.MAIN_INTERFACE_OPEN_ACTIVITY_ICON);
      SysGameConfig.GUIDE_NEED_HIDE_FUNICON = false;
    }
    if (SysGameConfig.GUIDE_NEED_HIDE_FUNICON) GameEventManager.event(E.MAIN_INTERFACE_CLOSE_ACTIVITY_ICON);
    if (action === 'hideFunIcon') SysGameConfig.GUIDE_NEED_HIDE_FUNICON = true;
  }

  /** Called at the end of a step. Steps to repeat after a reload come before the regular next step. */
  RunEndCallBack(next: number): void {
    while (this.stepsToRepeat.length) if (this.start(this.stepsToRepeat.shift()!)) return;
    if (next > 0 && this.start(next)) return;
    // A lesson that begins after this event changes `this.levelAtStart`.
    const { levelAtStart } = this;
    GameEventManager.event(E.GUIDE_OVER);
    this.showNewFunctions(levelAtStart);
  }

  /** Presents the functions that the player has unlocked during the lesson, and starts their lessons. */
  private showNewFunctions(levelAtStart = this.levelAtStart): void {
    if (CharData.lv <= levelAtStart || ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) return;
    this.isNewGuide(levelAtStart);
    openPanel(P.FUNCTION_OPEN, { lastPlayerLv: levelAtStart });
  }

  /**
   * The target of a step is missing: resumes at the last save point. After `MAX_ATTEMPTS` attempts, skips to the next
   * save point.
   */
  private retryStep(): void {
    const step = this.m_curGuideId;
    const hasFailedBefore = step === this.lastFailure.step;
    this.lastFailure = { step, times: hasFailedBefore ? this.lastFailure.times + 1 : 1 };
    if (this.lastFailure.times < MAX_ATTEMPTS && this.resumeSaved()) return;
    report(`the tutorial gives up step ${step}`, this.lastFailure);
    this.skipToSavePoint(step);
  }

  /**
   * Called when the player can't finish the step, for example after a defeat. The opening (the first steps of the game)
   * continues at its next save point; any other lesson ends.
   */
  private skipRefusedStep(): void {
    if (this.m_curGuideId < FIRST_SKIPPABLE_STEP) this.skipToSavePoint(this.m_curGuideId);
    else this.skipLesson();
  }

  /** Skips steps until the next save point, and continues there. The lesson ends if there is none. */
  private skipToSavePoint(step: number): void {
    for (const row of stepsFrom(step)) {
      this.skipStep(row);
      const isSavePoint = row.record > 0;
      if (isSavePoint && this.resumeSaved()) return;
    }
    this.guideOver();
    this.showNewFunctions();
  }

  /** Applies the actions of a skipped step. */
  private skipStep(row: GuideRow): void {
    GuideLogic.senRecord(row);
    for (const phase of [doActionFirst, doActionSecond, doActionThird]) phase(row.action);
  }

  /** The player has skipped the lesson. */
  private skipLesson(): void {
    this.stepJump();
    this.showNewFunctions();
  }

  /**
   * Skips the rest of the lesson. The actions of its steps are applied, so that the game is in the same state as after
   * them.
   */
  stepJump(): void {
    const [current, ...laterSteps] = stepsFrom(this.m_curGuideId);
    if (current) GuideLogic.senRecord(current);
    for (const row of laterSteps) this.skipStep(row);
    // Nothing to resume after a reload.
    CharData.GuideStep = -1;
    this.guideOver();
  }

  /** Prepares a lesson. It begins without the icons at the top of the main interface. */
  private guideStart(): void {
    SysGameConfig.GUIDE_NEED_HIDE_FUNICON = true;
    this.levelAtStart = CharData.lv;
    this.lastFailure = { step: 0, times: 0 };
    this.runner ??= new GuideRunManage(
      () => this.retryStep(),
      () => this.skipRefusedStep(),
    );
    stage.on('resize', this, this.resize);
    GameEventManager.on(E.GUIDE_HIDE_MASK, this, this.hideMASK);
    GameEventManager.event(E.GUIDE_BEGIN);
  }

  /** Ends the tutorial and restores the normal state of the game, whatever step it has reached. */
  guideOver(): void {
    this.stepsToRepeat = [];
    SysGameConfig.GUIDE_CURSTEPID = -1;
    SysGameConfig.GUIDE_ACTION = '';
    SysGameConfig.GUIDE_ONGOING = false;
    SysGameConfig.GUIDE_OPEN_INNOTIME = false;
    if (!this.runner) return;
    this.runner.clear();
    this.runner = null;
    this.hideMASK();
    undoActions();
    // The buttons around a city, which a step may have opened.
    ManageBasis.PanelManage.hidePanel(P.MAP_CITYOPERATIONG);
    GameEventManager.event(E.MAIN_INTERFACE_OPEN_ACTIVITY_ICON);
    stage.off('resize', this, this.resize);
    GameEventManager.off(E.GUIDE_HIDE_MASK, this, this.hideMASK);
  }

  // Layer over the game that blocks taps between two steps

  showMASK(): void {
    this.m_MASK ??= UiPackage.createComponent('Common/DialogMask')!;
    this.m_MASK.name = 'Guide Mask';
    this.m_MASK.alpha = 0;
    GameUI.guideLayer.addChildAt(this.m_MASK, 0);
    this.resize();
  }

  hideMASK(): void {
    this.m_MASK?.removeFromParent();
  }

  private resize(): void {
    this.m_MASK?.setSize(stage.width, stage.height);
  }
}

/** Calls `VideoShowHandler` once. */
function runVideoHandler(): void {
  const handler = GuideMain.VideoShowHandler;
  GuideMain.VideoShowHandler = null;
  handler?.run();
}
