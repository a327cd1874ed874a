import { sendGetReward } from '../claims';
import { sendGetRankInfo } from './rankingRequests';
import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { WorldMapData } from '../../worldmap/WorldMapData';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE } from '../ActivityItemInfo';
import { type ActivityRankData, onRanking } from '../ActivityRankData';
import type { ActivityRankItem } from '../ActivityRankItem';
import { ActivityWindow } from '../ActivityWindow';
import { drawDayBox } from '../offerCard';
import { inClaimOrder, type RowState, rowStates } from '../rowStates';
import { drawTargetRow, wayOnOf } from '../targetRow';
import { timeLeft } from '../timeLeft';
import { toCity } from '../toCity';
import { drawBoard, drawWinner, rewardsByPlace, unrankedLegion } from './drawBoard';
import { onClickCreateLegion } from './onClickCreateLegion';

const MY_POINTS_TEXT = 108224;
const REACH_POINTS_TEXT = 108228;
/** Number under which the server sends the ranking of legions. */
const LEGION_RANKING = -203;
/** Values of `type` in the table rows. The goals of boxes are reached by the whole server together. */
const BOX_ROW = 2;
const PERSONAL_ROW = 3;

/**
 * Ranks legions by the points of their members. A second tab shows the points of the whole server, which open reward
 * boxes, and the player's own points with their rewards.
 */
export class ActivityLegionRank extends ActivityWindow<'LegionRank/LegionRank'> {
  protected override readonly ignoresEarlyTaps = true;
  private ranking: ActivityRankData | null = null;

  constructor() {
    super('LegionRank/LegionRank');
    const { view } = this;
    view.getChild('btn_tips1').onClick(this, () => explain(Text.LEGION_RANKING_HELP, view.getChild('btn_tips1')));
    view.getChild('btn_text').onClick(this, onClickCreateLegion);
    view.getChild('btn_jump').onClick(this, () => toCity(WorldMapData.getMaxCityClearanceId(), this));
  }

  /** Opens the window, and draws the ranking as soon as the server has sent it. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    this.ranking = null;
    if (!super.onDisplay(record)) return false;
    onRanking(this, (type, ranking) => {
      if (type !== LEGION_RANKING) return;
      this.ranking = ranking;
      this.binding.refreshView();
    });
    this.requestRanking();
    return true;
  }

  private requestRanking(): void {
    sendGetRankInfo(LEGION_RANKING);
  }

  protected override onNewDay(): void {
    this.requestRanking();
  }

  /** Draws the ranking, the boxes of the whole server and the player's own goals. */
  refresh(activity: ActivityInfo): void {
    const { ranking, view } = this;
    const entryOf = ({ aryParam: [name, value], rank, playerUID: legion }: ActivityRankItem) => ({
      name,
      value,
      rank,
      legion,
    });
    const places = ranking?.aryRank.map(entryOf);
    drawWinner(view.getChild('com_winner'), places);
    drawBoard(view.getChild('com_board'), {
      places,
      own: ranking?.own ? entryOf(ranking.own) : unrankedLegion(),
      ...rewardsByPlace(activity),
    });

    const states = rowStates(activity);
    const ofType = (type: number) => states.filter(({ row }) => Number(row.type) === type);
    this.drawBoxes(activity, ofType(BOX_ROW));
    this.drawGoals(activity, ofType(PERSONAL_ROW));
    view.getChild('btn_tab1').showRedPoint(states.some(({ status }) => status === CLAIMABLE));
  }

  /** Draws the points of the whole server as a bar, with a reward box above each goal. */
  private drawBoxes(activity: ActivityInfo, boxes: readonly RowState[]): void {
    const area = this.view.getChild('com_points');
    const bar = area.getChild('bar_integral');
    const lastBox = boxes.at(-1);
    const points = Math.max(0, ...boxes.map(({ count }) => count));
    // The goal in the table is used until the server has sent the goal.
    const goalOfLastBox = lastBox?.goal || Number(lastBox?.row.target);
    bar.max = goalOfLastBox || 1;
    bar.value = points;
    area.getChild('text_Integral_all').text = String(points);
    ([1, 2, 3, 4] as const).forEach((number, index) => this.drawBox(number, boxes[index], activity.activityId));
  }

  /** Draws a reward box above its goal on the bar, or hides it if there is no such box. */
  private drawBox(number: 1 | 2 | 3 | 4, box: RowState | undefined, activityId: number): void {
    const area = this.view.getChild('com_points');
    const bar = area.getChild('bar_integral');
    const boxView = area.getChild(`com_box${number}`);
    boxView.visible = !!box;
    if (!box) return;
    const { target, rewards } = box.row;
    const goalOnBar = bar.x + (bar.width * Number(target)) / bar.max;
    boxView.x = goalOnBar - boxView.width / 2;
    drawDayBox(boxView, { title: String(target), rewards: String(rewards), status: box.status }, () =>
      sendGetReward(activityId, box.id),
    );
  }

  /** Shows the player's own points, and the rewards for them. */
  private drawGoals(activity: ActivityInfo, goals: readonly RowState[]): void {
    const area = this.view.getChild('com_points');
    const points = Math.max(0, ...goals.map(({ count }) => count));
    area.getChild('text_Integral').text = TemplateReader.getLanguageById2(MY_POINTS_TEXT, points);
    const sorted = inClaimOrder(goals);
    const list = area.getChild('lst_rewards3');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) =>
      this.onRenderPointsItem(item, sorted[index], activity),
    );
    list.numItems = sorted.length;
  }

  private onRenderPointsItem(item: UiOf<'Activity/target_row'>, goal: RowState, activity: ActivityInfo): void {
    const title = TemplateReader.getLanguageById2(REACH_POINTS_TEXT, Number(goal.row.target));
    drawTargetRow(item, activity.activityId, goal, title, wayOnOf(activity));
  }

  override tick(activity: ActivityInfo): void {
    this.view.getChild('com_board').getChild('text_time').text = timeLeft(activity);
  }
}
