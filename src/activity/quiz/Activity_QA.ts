import { SideRanking } from './SideRanking';
import { explain } from '../../core/explain';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { MINUTE } from '../../core/day';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { type ActivityInfo, STATUS_CLOSED } from '../ActivityInfo';
import { getDataByDefineType } from '../heldActivities';
import { ActivityQALogic as Quiz } from './ActivityQALogic';
import { RankingText, doOpenRank } from './quizRankingWindow';
import { OwnAnswer } from './OwnAnswer';
import { QUADRANTS, QuizHeroes } from './QuizHeroes';
import { drawLeaders } from './quizRanking';
import { Phase, phaseOf } from './quizRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { clamp } from '../../engine/clamp';
import { RIGHT_ANSWER } from './quizRecords';
import { drawAnswers, showNoQuestion, showQuestion } from './quizQuestion';

const LEAVE_TEXT = 108345;
const MS_PER_SECOND = 1000;
/** Number of seconds before the end in which the remaining time is animated. */
const ANIMATED_SECONDS = 5;
const NOWHERE = -1;

/**
 * Window of the quiz. All players are in one arena, whose four quadrants are the answers to a question. Each player
 * walks to the quadrant of the answer that he thinks is right. `QuizHeroes` draws and moves the heroes.
 *
 * The quiz has phases (`Phase`): players answer, their time is up, the right answer is shown. `refTime` counts the
 * seconds of a phase. At its end, and whenever the server sends a question or an answer, `refQuest` draws the question,
 * and `enterPhase` begins the new phase.
 */
export class Activity_QA extends QF_Dialog<'QuestionsAnswer/QuestionsAnswer'> {
  private readonly heroes = new QuizHeroes(this.arena);
  private readonly ownAnswer = new OwnAnswer(this.arena, this.heroes);
  private readonly ranking = new SideRanking(this.view);
  private phase = Phase.WAITING;
  /** Server time at which the phase ends; 0 for a phase without an end. */
  private tarTime = 0;
  private lastFrame = 0;
  /** True from the end of the quiz until the window with the final ranking has opened. */
  private isEnd = false;

  constructor() {
    super('QuestionsAnswer/QuestionsAnswer');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getDialogBg('courtyard');
    this.fillScreen(view.getChild('lod_bg'));
    view.getChild('com_section').onClick(this, this.doMove);
    view.getChild('btn_close').onClick(this, this.doClose);
    view.getChild('btn_rank').onClick(this, () => {
      if (this.phase === Phase.ENDED) openPanel(PanelManageIdx.ACTIVITY_QARESULT);
      else this.ranking.openRank();
    });
    view.getChild('com_rank').getChild('btn_screen').onClick(this, this.hidePlayer);
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(Text.QUIZ_HELP, help));
  }

  private get activity(): ActivityInfo | null {
    return getDataByDefineType(ActivityDefineType.QA);
  }

  /** Enters the arena, from the announcement of the quiz until its end. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { activity } = this;
    if (!activity || activity.status === STATUS_CLOSED) return false;
    this.isEnd = false;
    this.ranking.closeRank();
    const events = {
      [GameEventType.QA_ENTERORMOVE]: this.refPlayers,
      [GameEventType.QA_QUEST_UPDATE]: this.refQuest,
      [GameEventType.QA_SRANK_UPDATE]: this.refSimpleRank,
      [GameEventType.QA_CRANK_UPDATE]: this.showCompleteRank,
      [GameEventType.ACTIVITY_UPDATE]: this.checkAct,
    };
    for (const [event, handler] of Object.entries(events)) GameEventManager.on(event, this, handler);
    this.lastFrame = timer.now;
    timer.frameLoop(1, this, this.everyFrame);
    timer.loop(MS_PER_SECOND, this, this.refTime);
    this.enter();
    return true;
  }

  /**
   * Called when the window opens and after a lost connection. Keeps the question, unless it belongs to an earlier quiz.
   */
  private enter(): void {
    this.ownAnswer.reset();
    const [askedAt] = Quiz.questInfo?.qdt ?? [];
    const isOfEarlierQuiz = Number(askedAt) < (this.activity?.startTime ?? 0);
    if (isOfEarlierQuiz) Quiz.questInfo = null;
    // The reply contains all other players who are still there.
    const ownPlayer = Quiz.playerDts[CharData.playerUid];
    Quiz.playerDts = ownPlayer ? { [CharData.playerUid]: ownPlayer } : {};
    // Draws the question.
    this.refQuest();
    Quiz.sendQuestEnterReq();
  }

  override socketReconnect(): void {
    this.enter();
  }

  override onHide(): void {
    super.onHide();
    this.heroes.removeAll();
    Quiz.quitQuest();
  }

  private get arena() {
    return this.view.getChild('com_section');
  }

  /** Divides the arena into four equal quadrants. */
  override resize(): void {
    super.resize();
    // The first call comes from the constructor of the base class, before `view` and `heroes` exist.
    if (!this.view) return;
    const { arena } = this;
    const width = arena.width / 2;
    const height = arena.height / 2;
    const oldQuadrant = arena.getChild(QUADRANTS[0]);
    this.heroes?.scalePositions(width / oldQuadrant.width, height / oldQuadrant.height);
    QUADRANTS.forEach((name, index) => {
      const [column, row] = [index % 2, Math.floor(index / 2)];
      const quadrant = arena.getChild(name);
      quadrant.setSize(width, height);
      quadrant.setXY(column * width, row * height);
    });
  }

  // The players' heroes

  /** Called when a player has entered, moved or left. */
  private refPlayers(): void {
    if (this.phase === Phase.ENDED) return;
    this.heroes.update();
    // The first player of the ranking has a mark, and may have entered just now.
    this.refSimpleRank();
  }

  /** The player has tapped a place in the arena: his hero walks there, unless the time for answers is over. */
  private doMove({ stageX, stageY }: PointerInfo): void {
    if (this.phase === Phase.CLOSING || this.phase === Phase.SHOWN) return;
    const { width, height } = this.arena;
    const { x, y } = this.arena.stageToLocal(stageX, stageY);
    // The pointer may leave the arena, but the hero has to stay inside.
    this.heroes.walkTo({ x: clamp(x, 0, width), y: clamp(y, 0, height) });
  }

  private everyFrame(): void {
    const passedMs = timer.now - this.lastFrame;
    this.lastFrame = timer.now;
    // Heroes walk from the middle of the arena to its edge in `QUIZ_WALK` seconds.
    const step = (passedMs * this.arena.width) / 2 / numberSetting(Setting.QUIZ_WALK) / MS_PER_SECOND;
    this.heroes.advance(step);
    // Sends the player's answer when his hero has entered another quadrant.
    this.ownAnswer.checkPos(this.phase);
  }

  // Questions and remaining time

  /**
   * Called every second. Sends where the player has walked, and shows the time left in a phase of the quiz. When the
   * phase is over, begins the next one.
   */
  private refTime(): void {
    this.ownAnswer.sendMovement(this.phase);
    const secondsLeft = Math.max(0, Math.ceil(this.tarTime - CharData.getCurServerTime()));
    // `tarTime` is 0 for a phase without an end.
    const isPhaseOver = !!this.tarTime && !secondsLeft;
    if (isPhaseOver) this.refQuest();
    const top = this.view.getChild('com_top');
    top.getChild('text_time').text = secondsLeft ? countdownText(secondsLeft) : '';
    if (secondsLeft && secondsLeft <= ANIMATED_SECONDS) top.getTransition('ani_num').play();
  }

  /**
   * Shows the current question with its answers. Called when the server has sent a question or its right answer, and
   * when a phase of the quiz is over.
   */
  private refQuest(): void {
    const oldPhase = this.phase;
    const { phase, until } = this.currentPhase();
    this.phase = phase;
    this.tarTime = until;
    const isQuizRunning = phase !== Phase.WAITING && phase !== Phase.ENDED;
    const question = isQuizRunning ? Quiz.questInfo : null;
    const answers = question?.answers ?? [];
    const top = this.view.getChild('com_top');
    if (question) showQuestion(top, question);
    else showNoQuestion(top, phase === Phase.ENDED ? Text.IS_OVER : Text.STARTS_SOON);
    // The right answer is marked in the list and in the arena.
    const rightQuadrant = phase === Phase.SHOWN ? answers.indexOf(RIGHT_ANSWER) : NOWHERE;
    drawAnswers(top.getChild('lst_answer'), question, rightQuadrant);
    QUADRANTS.forEach((name, quadrant) => this.arena.getChild(name).setPage('c_right', quadrant === rightQuadrant));
    if (phase !== oldPhase) this.enterPhase(phase, rightQuadrant);
  }

  private currentPhase(): ReturnType<typeof phaseOf> {
    return phaseOf(Quiz.questInfo, CharData.getCurServerTime(), {
      start: this.activity?.startTime ?? 0,
      answering: numberSetting(Setting.QUIZ_ANSWER_TIME),
      closing: numberSetting(Setting.QUIZ_CLOSING),
      pause: numberSetting(Setting.QUIZ_PAUSE),
      questions: numberSetting(Setting.QUIZ_QUESTIONS),
    });
  }

  /**
   * Animates the heroes for a new phase. Requests the ranking when the quiz ends, and after each question if the
   * ranking is open.
   */
  private enterPhase(phase: Phase, rightQuadrant: number): void {
    if (phase === Phase.ANSWERING) {
      this.heroes.standUp();
    } else if (phase === Phase.SHOWN) {
      this.heroes.playAct(rightQuadrant);
      if (this.ranking.isRankOpen) Quiz.sendQuestRankReq();
    } else if (phase === Phase.ENDED) {
      this.isEnd = true;
      Quiz.sendQuestRankReq();
    }
  }

  // Ranking beside the arena

  /** Shows the best three players on the button of the ranking, and marks the first one in the arena. */
  private refSimpleRank(): void {
    drawLeaders(this.view.getChild('btn_rank'));
    this.heroes.markFirst(Quiz.simpleRankDt[0]?.playerUid);
  }

  /** Called when the whole ranking has arrived. After the end of the quiz, opens it once in its own window. */
  private showCompleteRank(): void {
    const isFinal = this.isEnd;
    if (isFinal) {
      this.isEnd = false;
      doOpenRank(RankingText.SHOWN, isFinal);
    }
    this.ranking.draw();
  }

  private hidePlayer(): void {
    const button = this.view.getChild('com_rank').getChild('btn_screen') as UiComponent & { selected: boolean };
    this.heroes.hidePlayer(button.selected);
  }

  // Closing the window

  /** Called when the player closes the window. During the quiz, he must confirm that he wants to leave. */
  private doClose(): void {
    this.ranking.closeRank();
    if (this.phase === Phase.ENDED) {
      this.closeInterfaceAndRestore();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.QA_EXIT,
      content: TemplateReader.getLanguageById(LEAVE_TEXT),
      okHandler: Callback.of(this, this.closeInterfaceAndRestore),
    });
  }

  /** Closes the window when the activity has ended. */
  private checkAct(): void {
    const hasActivity = !!this.activity && this.activity.status !== STATUS_CLOSED;
    // After the last question, the player may be reading the final ranking.
    if (hasActivity || this.phase === Phase.ENDED) return;
    this.ranking.closeRank();
    this.closeInterfaceAndRestore();
  }
}

/** "59s", or minutes and seconds for a longer time. */
const countdownText = (seconds: number): string => (seconds < MINUTE ? `${seconds}s` : TimeUtil.numberToTime(seconds));
