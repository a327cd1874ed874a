import { removeActivity } from '../receivedActivities';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { Marked } from '../../core/Marked';
import { PlayerLogic } from '../../player/PlayerLogic';
import { Proto } from '../../proto/Proto';
import { FunctionMissionData } from '../../tasks/FunctionMissionData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { getData } from '../heldActivities';
import type { DiaoChaParam } from './DiaoChaParam';
import {
  type Answer,
  FREE_TEXT,
  type Question,
  doSltAns,
  drawQuestion,
  isRight,
  questionsOf,
  refChoose,
} from './questions';
import { clamp } from '../../engine/clamp';

/** The player's progress, as the device stores it and the server receives it. */
interface Progress {
  /** The survey or quiz, see `questionSet`. */
  season: number;
  /** By question id. */
  answers: Record<string, Answer>;
  /** Index of the current question; undefined before the start. */
  curIdx?: number;
}

/** Pages of the controller `c_state`. */
enum Page {
  START,
  CHOICE,
  DONE,
  TEXT,
}

/** Pages of the controller `c_type`. */
enum Kind {
  SURVEY,
  QUIZ,
}

/** Value of `record.type` that opens questions about a game feature. */
const FUNCTION_MISSIONS = 1;
const SURVEY_TEXT = 1106036;

/**
 * A survey or a quiz, with one question after the other. The player chooses some of the options of a question, or writes
 * a text. `refQue` shows a question, and `doSwitchNext` leads to the next one.
 * - A survey is an activity (`isAct`). After the last question, `doReport` sends the answers, and the reply brings the
 *   reward.
 * - A quiz is about a game feature. The player must choose the right options before he can go on. At the end, he claims
 *   the rewards by a button (`tryReceive`).
 */
export class Activity_DiaoCha extends QF_Window<'Common/DiaoCha'> {
  private record!: DiaoChaParam;
  private questionArr: Question[] = [];
  private reportDt: Progress = { season: 0, answers: {} };
  /** Identifies the survey or quiz: column `planID` of its questions in the table `DIAOCHA`. */
  private questionSet = 0;
  /** Whether right and wrong options are marked: after a wrong answer, until the player changes it. */
  private doHighLight = false;

  constructor() {
    super('Common/DiaoCha');
    const { view } = this;
    const startButton = view.getChild('com_start').getChild('btn_start');
    startButton.onClick(this, () => this.refQue(0));
    view.getChild('com_done').getChild('btn_reward').onClick(this, this.tryReceive);
    const qa = view.getChild('com_qa');
    qa.getChild('btn_next1').onClick(this, () => this.refQue(this.index - 1));
    qa.getChild('btn_next2').onClick(this, this.doSwitchNext);
    const input = qa.getChild('com_text').getChild('text_input');
    input.maxLength = numberSetting(Setting.LONGEST_ANSWER);
    input.on('change', this, () => {
      this.reportDt.answers[this.question.id] = input.text;
    });
  }

  /**
   * Opens the survey of an activity (`isAct`), or a quiz about a game feature. `record.tab` is the id of the activity,
   * or the number of the quiz.
   */
  override onDisplay(record: DiaoChaParam): boolean {
    super.onDisplay(record);
    this.record = record;
    const { isAct: isSurvey } = this;
    const survey = isSurvey ? getData(record.tab) : null;
    const hasSurveyEnded = isSurvey && !survey;
    if (hasSurveyEnded) return false;
    this.questionSet = survey?.planId ?? record.tab;
    this.questionArr = questionsOf(this.questionSet);
    this.doHighLight = false;

    this.view.setPage('c_type', isSurvey ? Kind.SURVEY : Kind.QUIZ);
    const feature = TemplateReader.getTemplateById(TemplateReader.FunctionMissionType, this.questionSet);
    this.setTitle({ strTitle: isSurvey ? TemplateReader.getLanguageById(SURVEY_TEXT) : (feature?.title ?? '') });
    const hasNothingToShow = !this.questionArr.length && !this.isDone;
    if (hasNothingToShow) return false;
    fillRewards(this.view.getChild('lst_item'), this.rewards);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerGetComRwdSignReq, this, this.removeAct);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.closeAtEnd);

    // Continues at the question at which the player stopped.
    const stored = ComFunConfig.LoadLocalUserData(this.key) as Progress | false;
    this.reportDt = stored || { season: this.questionSet, answers: {} };
    const { curIdx: lastQuestion } = this.reportDt;
    if (this.isDone) this.view.setPage('c_state', Page.DONE);
    else if (lastQuestion !== undefined) this.refQue(lastQuestion);
    else this.view.setPage('c_state', Page.START);
    return true;
  }

  /** Whether this is a survey, otherwise a quiz. */
  private get isAct(): boolean {
    return this.record.type !== FUNCTION_MISSIONS;
  }

  /** Index of the current question. */
  private get index(): number {
    return this.reportDt.curIdx ?? 0;
  }

  private get question(): Question {
    return this.questionArr[this.index];
  }

  /** Storage key of the answers. */
  private get key(): string {
    return `DIAOCHA${this.questionSet}`;
  }

  /** Only for a quiz: the missions that are completed, and pay their rewards, when all questions are answered. */
  private get missions() {
    return TemplateReader.getTemplateArray('FunctionMission').filter(({ type }) => type === this.questionSet);
  }

  private get rewards(): string {
    if (this.isAct) return TemplateReader.getGameConfig(Setting.SURVEY_REWARD);
    return this.missions.map((mission) => mission.rewards).join(',');
  }

  private get isDone(): boolean {
    return this.isAct
      ? CharData.checkComRwdSign(`diaocha${this.questionSet}`, Marked.EVER)
      : FunctionMissionData.inst.isAllFinish(this.questionSet);
  }

  /** Shows the question at an index, with the player's answer. */
  private refQue(index: number): void {
    this.reportDt.curIdx = clamp(index, 0, this.questionArr.length - 1);
    const { question, doHighLight: showsMistakes, view } = this;
    const { answers } = this.reportDt;
    const isFreeText = question.max === FREE_TEXT;
    view.setPage('c_state', isFreeText ? Page.TEXT : Page.CHOICE);
    view.setPage('c_answer', showsMistakes);
    const qa = view.getChild('com_qa');
    drawQuestion(qa, question, this.index, this.questionArr.length);
    const answer = (answers[question.id] ??= isFreeText ? '' : []);
    if (isFreeText) qa.getChild('com_text').getChild('text_input').text = String(answer);
    else {
      const chosen = answer as number[];
      refChoose(qa.getChild('lst_answer'), question, chosen, showsMistakes, (option) => this.chooseOption(option));
    }
    // The player need not write a text, but he must choose an option.
    qa.getChild('btn_next2').enabled = isFreeText || answer.length > 0;
  }

  /** Called when the player taps an option: adds it to his answer, or removes it if it was chosen. */
  private chooseOption(option: number): void {
    const { question, reportDt } = this;
    this.doHighLight = false;
    reportDt.answers[question.id] = doSltAns(reportDt.answers[question.id] as number[], option, question.max);
    this.refQue(this.index);
  }

  /** Leads to the next question, or to the end. In a quiz, the question must be answered correctly first. */
  private doSwitchNext(): void {
    const { question, isAct: isSurvey } = this;
    const answer = this.reportDt.answers[question.id];
    const hasSolution = !isSurvey && question.max !== FREE_TEXT;
    const isWrong = hasSolution && !isRight(question, answer as number[]);
    this.doHighLight = isWrong;
    if (isWrong) {
      // Shows the same question again, with the right and the wrong options marked.
      this.refQue(this.index);
      return;
    }
    const isLast = this.index >= this.questionArr.length - 1;
    if (!isLast) this.refQue(this.index + 1);
    else if (isSurvey) this.doReport();
    else this.view.setPage('c_state', Page.DONE);
  }

  /** Sends the answers. The answers stay on the device until the server has confirmed them. */
  private doReport(): void {
    const answers = Object.entries(this.reportDt.answers).map(([id, answer]) => [id, String(answer)]);
    const report = { ...this.reportDt, answers: JSON.stringify(Object.fromEntries(answers)), actId: this.record.tab };
    PlayerLogic.sendPlayerComRwdSign('diaocha', JSON.stringify(report));
  }

  /** Called when the server has confirmed the answers or a claim. When everything is done, forgets the answers. */
  private removeAct(): void {
    if (!this.isDone) return;
    this.reportDt = { season: this.questionSet, answers: {} };
    this.storeProgress();
    this.view.setPage('c_state', Page.DONE);
    // Hides the survey in the main interface.
    if (this.isAct) removeActivity(this.record.tab);
  }

  /** Claims the rewards. Those of a survey come with the reply to the answers. */
  private tryReceive(): void {
    if (!this.isAct) for (const { id } of this.missions) PlayerLogic.sendPlayerComRwdSign('diaochaFunc', String(id));
    this.closeInterfaceAndRestore();
  }

  /** Closes the survey when its activity has ended, because the answers would bring no reward. */
  private closeAtEnd(): void {
    if (this.isAct && !this.isDone && !getData(this.record.tab)) this.closeInterfaceAndRestore();
  }

  override onHide(): void {
    super.onHide();
    const hasStarted = this.view.getController('c_state').selectedIndex !== Page.START;
    if (hasStarted) this.storeProgress();
  }

  private storeProgress(): void {
    ComFunConfig.SaveLocalUserData(this.key, this.reportDt);
  }
}
