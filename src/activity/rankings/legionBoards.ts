import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventType } from '../../core/GameEventType';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { WorldMapData } from '../../worldmap/WorldMapData';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { type ActivityRankData, onRanking } from '../ActivityRankData';
import type { ActivityRankItem } from '../ActivityRankItem';
import { rowById } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { drawDayBox } from '../offerCard';
import { PLACE_ROWS } from '../rowRules';
import { inClaimOrder, type RowState, rowStates } from '../rowStates';
import { drawTargetRow, wayOnOf } from '../targetRow';
import { timeLeft } from '../timeLeft';
import { toCity } from '../toCity';
import { drawBoard, unrankedLegion } from './drawBoard';
import { onClickCreateLegion } from './onClickCreateLegion';

const MY_POINTS_TEXT = 108224;
const REACH_POINTS_TEXT = 108228;
const CITY_WAR_HELP_TEXT = 9900207;
/** Number under which the server sends the ranking of legions. */
const LEGION_RANKING = -203;
/**
 * Values of `type` in the rows of `ActivityLegionRank`. The goals of boxes are reached by the whole server together.
 */
const BOX_ROW = 2;
const PERSONAL_ROW = 3;
/** Tab for legions in `ActivityCityWarRank`; the other tab is for players. */
const LEGIONS_TAB = 1;
/**
 * Ids in the table `ActivityDefine` of the first and the second opening of the city wars, which have different help
 * texts.
 */
const CITY_WAR_KINDS = [83, 84];

const placeRow = (activity: ActivityInfo, rank: number) => rowById(activity, PLACE_ROWS + rank);
/** Rewards for the ranks of a legion ranking, for members and for the leader. */
const rewardsByPlace = (activity: ActivityInfo) => ({
  rewardsOf: (place: number) => String(placeRow(activity, place)?.rewards ?? ''),
  leaderRewardsOf: (place: number) => String(placeRow(activity, place)?.rewards_leader ?? ''),
});

/** Ranks legions by the points of their members. The points of the whole server open reward boxes. */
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
      this.binding.update();
    });
    this.requestRanking();
    return true;
  }

  protected override onNewDay(): void {
    this.requestRanking();
  }

  private requestRanking(): void {
    ActivityLogic.sendGetRankInfo(LEGION_RANKING);
  }

  /** Draws the ranking, the boxes of the whole server and the player's own goals. */
  refresh(activity: ActivityInfo): void {
    const { ranking, view } = this;
    const entryOf = ([name, value]: readonly string[]) => ({ name, value });
    drawBoard(view.getChild('com_board'), {
      places: ranking?.aryRank.map(({ aryParam }) => entryOf(aryParam)),
      own: ranking?.own ? { ...entryOf(ranking.own.aryParam), rank: ranking.own.rank } : unrankedLegion(),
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
      ActivityLogic.sendGetReward(activityId, box.id),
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

/** Rank of the player's legion, from 1; 0 if the legion is not in the ranking. */
const getOwnRank = (scores: readonly { factionId: number }[]): number =>
  scores.findIndex(({ factionId }) => factionId === LegionData.inst.legionID) + 1;

/** Ranks legions by their score in battles. If scores are equal, the legion that reached its score first is ahead. */
export class ActivityBattlefieldRank extends ActivityWindow<'LegionRank/BattlefieldRank'> {
  protected override readonly ignoresEarlyTaps = true;

  constructor() {
    super('LegionRank/BattlefieldRank', [GameEventType.ACTIVITY_RESULTINFO_UPDATE]);
    const { view } = this;
    view.getChild('btn_tips1').onClick(this, () => explain(Text.BATTLEFIELD_RANKING_HELP, view.getChild('btn_tips1')));
    view.getChild('btn_text').onClick(this, onClickCreateLegion);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!super.onDisplay(record)) return false;
    this.requestRanking();
    return true;
  }

  protected override onNewDay(): void {
    this.requestRanking();
  }

  private requestRanking(): void {
    ActivityLogic.sendGetActivityUpdateResultInfo(this.binding.m_activityId);
  }

  /** Draws the ranking. Of two legions with the same score, the one that reached it first is ahead. */
  refresh(activity: ActivityInfo): void {
    const scores = [...activity.resultInfo.mapFactionScore.values()].sort((a, b) => b.score - a.score || a.ts - b.ts);
    const placed = ({ factionId, score }: (typeof scores)[number]) => ({
      name: LegionData.getLegionSimpleInfo(factionId)?.strName ?? '',
      value: score,
    });
    const ownRank = getOwnRank(scores);
    drawBoard(this.view.getChild('com_board'), {
      places: scores.map(placed),
      own: ownRank ? { ...placed(scores[ownRank - 1]), rank: ownRank } : unrankedLegion(),
      ...rewardsByPlace(activity),
    });
  }

  override tick(activity: ActivityInfo): void {
    this.view.getChild('com_board').getChild('text_time').text = timeLeft(activity);
  }
}

/** Rankings of players and legions in the city wars. */
export class ActivityCityWarRank extends ActivityWindow<'LegionRank/Win_OpenRank'> {
  protected override readonly ignoresEarlyTaps = true;
  private readonly rankings = new Map<number, ActivityRankData>();

  constructor() {
    super('LegionRank/Win_OpenRank');
    const { view } = this;
    view.getController('c_tab').on('change', this, () => {
      this.binding.update();
      view.getChild('com_board').getChild('lst_rank').scrollToView(0);
    });
    const help = view.getChild('btn_tips1');
    help.onClick(this, () => {
      const kind = CITY_WAR_KINDS.indexOf(Number(this.binding.activity?.temActivityDefine.id));
      explain((CITY_WAR_HELP_TEXT + kind + 1) as TextId, help);
    });
    view.getChild('btn_text').onClick(this, onClickCreateLegion);
  }

  /** Numbers under which the server sends the rankings of the two tabs. */
  private types = ({ temActivityDefine: define }: ActivityInfo) => splitList(define.param).map(Number);

  /** Opens the window, and draws the rankings as soon as the server has sent them. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    this.rankings.clear();
    if (!super.onDisplay(record)) return false;
    onRanking(this, (type, ranking) => {
      this.rankings.set(type, ranking);
      this.binding.update();
    });
    this.requestRankings();
    return true;
  }

  protected override onNewDay(): void {
    this.requestRankings();
  }

  private requestRankings(): void {
    const { activity } = this.binding;
    for (const type of activity ? this.types(activity) : []) ActivityLogic.sendGetRankInfo(type);
  }

  /** Draws the ranking of players or legions, depending on the selected tab. */
  refresh(activity: ActivityInfo): void {
    const tab = this.view.getController('c_tab').selectedIndex;
    const ranksLegions = tab === LEGIONS_TAB;
    const type = this.types(activity)[tab];
    const ranking = this.rankings.get(type);
    const placed = ({ rank, strPlayerHead, kxBlue: platformBadge, aryParam: [name, value] }: ActivityRankItem) => ({
      name,
      value,
      rank,
      kxBlue: platformBadge,
      head: ranksLegions ? '' : strPlayerHead,
    });
    // The board shows the player himself if he has no entry. The ranking of legions shows his legion.
    const ownWithoutRank = ranksLegions ? unrankedLegion() : null;
    drawBoard(this.view.getChild('com_board'), {
      places: ranking?.aryRank.map(placed),
      own: ranking?.own ? placed(ranking.own) : ownWithoutRank,
      rewardsOf: (place) => TemplateReader.getRankAward(type, place),
    });
  }

  override tick(activity: ActivityInfo): void {
    this.view.getChild('com_board').getChild('text_time').text = timeLeft(activity);
  }
}
