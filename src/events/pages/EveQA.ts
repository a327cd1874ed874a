import { getActRankLog } from '../../activity/rankings/rankingRequests';
import { doOpenRank, RankingText } from '../../activity/quiz/quizRankingWindow';
import { STATUS_CLOSED } from '../../activity/ActivityInfo';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityQALogic } from '../../activity/quiz/ActivityQALogic';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { EventPage } from '../EventPage';
import type { EventRecord } from '../eventRows';

const PICTURE = 'res/bg/faction/bg_QA.png';

/** Id of the quiz in the table `ActivityPlan`; 0 if it is not planned. */
function planOfQuiz(): number {
  const definitions = TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_DEFINE);
  const quiz = definitions.find(({ type }) => type === ActivityDefineType.QA);
  const plans = TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_PLAN);
  return plans.find(({ define }) => define === quiz?.id)?.id ?? 0;
}

/** Page of the event dialog: the quiz. */
export class EveQA extends EventPage<'AcEvent/Com_QA'> {
  /** Id of the quiz in the table `ActivityPlan`. The server stores the last ranking under this id. */
  private quizPlan = 0;

  constructor() {
    super('AcEvent/Com_QA');
    const { view } = this;
    view.getChild('lod_pic').url = PICTURE;
    view.getChild('btn_go').onClick(this, () => openPanel(PanelManageIdx.ACTIVITY_QA));
    view.getChild('btn_rank').onClick(this, this.askRanking);
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(Text.QUIZ_HELP, help));
  }

  /** Shows the page, and opens a ranking of the quiz when the one that the player has requested arrives. */
  override onDisplay(record?: EventRecord): boolean {
    this.quizPlan = planOfQuiz();
    super.onDisplay(record);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.ACTIVITY_RANKLOG, this, this.showLastRanking);
    GameEventManager.on(GameEventType.QA_CRANK_UPDATE, this, this.showCurrentRanking);
    return true;
  }

  private get quiz() {
    return ActivityLogic.inst.getDataByDefineType(ActivityDefineType.QA);
  }

  protected update(): void {
    const { quiz } = this;
    this.view.getChild('btn_go').enabled = !!quiz && quiz.status !== STATUS_CLOSED;
  }

  /** Requests the current ranking during a quiz, and otherwise the final ranking of the last quiz. */
  private askRanking(): void {
    const { quiz } = this;
    if (quiz && ActivityLogic.inst.isStart(quiz.activityId)) {
      // The server doesn't notify players outside the quiz of changes in the ranking. With `rankChanged`,
      // `sendQuestRankReq` requests it even if the client already has one.
      ActivityQALogic.rankChanged = true;
      ActivityQALogic.sendQuestRankReq();
    } else getActRankLog(this.quizPlan);
  }

  private showCurrentRanking(): void {
    this.openRanking(RankingText.HIDDEN);
  }

  private showLastRanking(plan: number): void {
    if (plan !== this.quizPlan) return;
    ActivityQALogic.refRankLog(plan);
    this.openRanking(RankingText.SHOWN);
  }

  /** Opens the ranking, unless the window of the quiz is open: that window shows the ranking itself. */
  private openRanking(text: RankingText): void {
    const isOver = text === RankingText.SHOWN;
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.ACTIVITY_QA)) doOpenRank(text, isOver);
  }
}
