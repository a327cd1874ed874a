import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiButton } from '../../engine/ui/UiButton';
import { CharData } from '../../player/CharData';
import { Marked } from '../../player/Marked';
import { PlayerLogic } from '../../player/PlayerLogic';
import { Proto } from '../../proto/Proto';
import { FunctionMissionData } from '../../tasks/FunctionMissionData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityLogic } from '../ActivityLogic';
import { getData } from '../heldActivities';
import type { DiaoChaParam } from './DiaoChaParam';

const NEXT_TEXT = 110343;

type Question = RowOf<typeof TemplateReader.DIAOCHA>;
type Option = UiButton<'Common/DiaoCha.com_qa.lst_answer_item'>;
type Answer = number[] | string;

interface Progress {
  season: number;
  answers: Record<string, Answer>;
  curIdx?: number;
}

enum Page {
  START,
  CHOICE,
  DONE,
  TEXT,
}

const FUNCTION_MISSIONS = 1;
const FREE_TEXT = -1;
const SURVEY_TEXT = 1106036;

/** Whether all chosen options are right, and as many are chosen as required. */
export function isRight({ answer, max }: Pick<Question, 'answer' | 'max'>, chosen: readonly number[]): boolean {
  const right = splitList(answer, '|').map(Number);
  return chosen.length >= Math.min(right.length, max) && chosen.every((option) => right.includes(option + 1));
}

/** Adds an option, or removes it if it is already chosen. With too many options, the one chosen first is removed. */
export function doSltAns(chosen: readonly number[], option: number, max: number): number[] {
  if (chosen.includes(option)) return chosen.filter((one) => one !== option);
  return [...(chosen.length >= max ? chosen.slice(1) : chosen), option];
}

/** A survey with one question after the other. The answers are stored on the device until they are sent. */
export class Activity_DiaoCha extends QF_Window<'Common/DiaoCha'> {
  private record!: DiaoChaParam;
  private questionArr: Question[] = [];
  private reportDt: Progress = { season: 0, answers: {} };
  private survey = 0;
  /** Whether right and wrong options are marked, after a wrong answer. */
  private doHighLight = false;

  constructor() {
    super('Common/DiaoCha');
    const { view } = this;
    view
      .getChild('com_start')
      .getChild('btn_start')
      .onClick(this, () => this.refQue(0));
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

  private get isAct(): boolean {
    return this.record.type !== FUNCTION_MISSIONS;
  }

  private get index(): number {
    return this.reportDt.curIdx ?? 0;
  }

  private get question(): Question {
    return this.questionArr[this.index];
  }

  private get key(): string {
    return `DIAOCHA${this.survey}`;
  }

  private get missions() {
    return TemplateReader.getTemplateArray('FunctionMission').filter(({ type }) => type === this.survey);
  }

  override onDisplay(record: DiaoChaParam): boolean {
    super.onDisplay(record);
    this.record = record;
    const activity = this.isAct ? getData(record.tab) : null;
    if (this.isAct && !activity) return false;
    this.survey = activity?.planId ?? record.tab;
    this.doHighLight = false;
    this.view.setPage('c_type', this.isAct ? 0 : 1);
    const set = TemplateReader.getTemplateById(TemplateReader.FunctionMissionType, this.survey);
    this.setTitle({ strTitle: this.isAct ? TemplateReader.getLanguageById(SURVEY_TEXT) : (set?.title ?? '') });
    this.questionArr = TemplateReader.getTemplateArray(TemplateReader.DIAOCHA)
      .filter(({ planID }) => planID === this.survey)
      .sort((a, b) => a.id - b.id);
    if (!this.questionArr.length && !this.isDone) return false;
    const rewards = this.isAct
      ? TemplateReader.getGameConfig(Setting.SURVEY_REWARD)
      : this.missions.map((mission) => mission.rewards).join(',');
    fillRewards(this.view.getChild('lst_item'), rewards);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerGetComRwdSignReq, this, this.removeAct);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.closeAtEnd);
    const stored = ComFunConfig.LoadLocalUserData(this.key) as Progress | false;
    this.reportDt = stored || { season: this.survey, answers: {} };
    if (this.isDone) this.view.setPage('c_state', Page.DONE);
    else if (stored && stored.curIdx !== undefined) this.refQue(stored.curIdx);
    else this.view.setPage('c_state', Page.START);
    return true;
  }

  override onHide(): void {
    super.onHide();
    if (this.view.getController('c_state').selectedIndex !== Page.START) this.storeProgress();
  }

  private storeProgress(): void {
    ComFunConfig.SaveLocalUserData(this.key, this.reportDt);
  }

  private get isDone(): boolean {
    return this.isAct
      ? CharData.checkComRwdSign(`diaocha${this.survey}`, Marked.EVER)
      : FunctionMissionData.inst.isAllFinish(this.survey);
  }

  private refQue(index: number): void {
    this.reportDt.curIdx = Math.min(Math.max(index, 0), this.questionArr.length - 1);
    const { question, view } = this;
    const isText = question.max === FREE_TEXT;
    view.setPage('c_state', isText ? Page.TEXT : Page.CHOICE);
    view.setPage('c_answer', this.doHighLight);
    const qa = view.getChild('com_qa');
    qa.getChild('text_question').text = `${this.index + 1}. ${question.question}`;
    qa.getChild('lst_answer').visible = !isText;
    qa.getChild('com_text').visible = isText;
    qa.getChild('btn_next1').visible = this.index > 0;
    const answer = (this.reportDt.answers[question.id] ??= isText ? '' : []);
    if (isText) qa.getChild('com_text').getChild('text_input').text = String(answer);
    else this.refChoose(question, answer as number[]);
    this.refPro(isText || answer.length > 0);
  }

  private refPro(isAnswered: boolean): void {
    const qa = this.view.getChild('com_qa');
    const bar = qa.getChild('bar_persent');
    [bar.max, bar.value] = [this.questionArr.length, this.index + 1];
    const isLast = this.index === this.questionArr.length - 1;
    const next = qa.getChild('btn_next2');
    next.text = TemplateReader.getLanguageById(isLast ? Text.CONFIRM : NEXT_TEXT);
    next.enabled = isAnswered;
  }

  private refChoose(question: Question, chosen: readonly number[]): void {
    const options = question.option.split('|');
    const list = this.view.getChild('com_qa').getChild('lst_answer');
    list.setRenderer(this, (index: number, item: Option) => {
      item.text = options[index];
      this.onRenderChoose(index, item, question, chosen);
    });
    list.numItems = options.length;
  }

  private onRenderChoose(index: number, item: Option, question: Question, chosen: readonly number[]): void {
    const isChosen = chosen.includes(index);
    const isRightOne = splitList(question.answer, '|')
      .map(Number)
      .includes(index + 1);
    const mark = isRightOne ? (isChosen ? 3 : 2) : isChosen ? 1 : 0;
    item.name = `option_${index}`;
    item.selected = isChosen;
    item.setPage('c_state', this.doHighLight ? mark : 0);
    item.enabled = isChosen || question.max === 1 || chosen.length < question.max;
    item.offAll(this);
    item.onClick(this, () => {
      this.doHighLight = false;
      this.reportDt.answers[question.id] = doSltAns(chosen, index, question.max);
      this.refQue(this.index);
    });
  }

  private doSwitchNext(): void {
    const { question } = this;
    const answer = this.reportDt.answers[question.id];
    this.doHighLight = !this.isAct && question.max !== FREE_TEXT && !isRight(question, answer as number[]);
    if (this.doHighLight) this.refQue(this.index);
    else if (this.index < this.questionArr.length - 1) this.refQue(this.index + 1);
    else if (this.isAct) this.doReport();
    else this.view.setPage('c_state', Page.DONE);
  }

  /** Sends the answers. The answers stay on the device until the server has confirmed them. */
  private doReport(): void {
    const answers = Object.entries(this.reportDt.answers).map(([id, answer]) => [id, String(answer)]);
    const report = { ...this.reportDt, answers: JSON.stringify(Object.fromEntries(answers)), actId: this.record.tab };
    PlayerLogic.sendPlayerComRwdSign('diaocha', JSON.stringify(report));
  }

  private removeAct(): void {
    if (!this.isDone) return;
    this.reportDt = { season: this.survey, answers: {} };
    this.storeProgress();
    this.view.setPage('c_state', Page.DONE);
    if (this.isAct) ActivityLogic.removeActivity(this.record.tab);
  }

  /** Closes the survey when its activity has ended, because the answers would bring no reward. */
  private closeAtEnd(): void {
    if (this.isAct && !this.isDone && !getData(this.record.tab)) this.closeInterfaceAndRestore();
  }

  private tryReceive(): void {
    if (!this.isAct) for (const { id } of this.missions) PlayerLogic.sendPlayerComRwdSign('diaochaFunc', String(id));
    this.closeInterfaceAndRestore();
  }
}
