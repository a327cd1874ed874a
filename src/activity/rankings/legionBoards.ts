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
const LEGION_RANKING = -203;
const BOX_ROW = 2;
const PERSONAL_ROW = 3;
/**
 * Ids in the table `ActivityDefine` of the first and the second opening of the city wars, which have different help
 * texts.
 */
const CITY_WAR_KINDS = [83, 84];

const placeRow = (activity: ActivityInfo, place: number) => rowById(activity, PLACE_ROWS + place);
const prizes = (activity: ActivityInfo) => ({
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

  override onDisplay(record: ComPublicData | null = null): boolean {
    this.ranking = null;
    if (!super.onDisplay(record)) return false;
    onRanking(this, (type, ranking) => {
      if (type !== LEGION_RANKING) return;
      this.ranking = ranking;
      this.binding.update();
    });
    this.onNewDay();
    return true;
  }

  protected override onNewDay(): void {
    ActivityLogic.sendGetRankInfo(LEGION_RANKING);
  }

  refresh(activity: ActivityInfo): void {
    const { ranking, view } = this;
    const placed = ([name, value]: readonly string[]) => ({ name, value });
    drawBoard(view.getChild('com_board'), {
      places: ranking?.aryRank.map(({ aryParam }) => placed(aryParam)),
      own: ranking?.own ? { ...placed(ranking.own.aryParam), rank: ranking.own.rank } : unrankedLegion(),
      ...prizes(activity),
    });
    const states = rowStates(activity);
    const boxes = states.filter(({ row }) => Number(row.type) === BOX_ROW);
    const steps = states.filter(({ row }) => Number(row.type) === PERSONAL_ROW);
    const goals = inClaimOrder(steps);
    const area = view.getChild('com_points');
    const lastBox = boxes.at(-1);
    const bar = area.getChild('bar_integral');
    const points = Math.max(0, ...boxes.map(({ count }) => count));
    [bar.max, bar.value] = [lastBox?.goal || Number(lastBox?.row.target) || 1, points];
    area.getChild('text_Integral_all').text = String(points);
    area.getChild('text_Integral').text = TemplateReader.getLanguageById2(
      MY_POINTS_TEXT,
      Math.max(0, ...steps.map(({ count }) => count)),
    );
    ([1, 2, 3, 4] as const).forEach((number, at) => {
      const box = boxes[at];
      const shown = area.getChild(`com_box${number}`);
      shown.visible = !!box;
      if (!box) return;
      // Places the box above the point of the bar at which the box can be claimed.
      shown.x = bar.x + (bar.width * Number(box.row.target)) / bar.max - shown.width / 2;
      drawDayBox(shown, { title: String(box.row.target), rewards: String(box.row.rewards), status: box.status }, () =>
        ActivityLogic.sendGetReward(activity.activityId, box.id),
      );
    });
    const list = area.getChild('lst_rewards3');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) =>
      this.onRenderPointsItem(item, goals[index], activity),
    );
    list.numItems = goals.length;
    view.getChild('btn_tab1').showRedPoint(states.some(({ status }) => status === 1));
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
    this.onNewDay();
    return true;
  }

  protected override onNewDay(): void {
    ActivityLogic.sendGetActivityUpdateResultInfo(this.binding.m_activityId);
  }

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
      ...prizes(activity),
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

  private types = ({ temActivityDefine: define }: ActivityInfo) => splitList(define.param).map(Number);

  override onDisplay(record: ComPublicData | null = null): boolean {
    this.rankings.clear();
    if (!super.onDisplay(record)) return false;
    onRanking(this, (type, ranking) => {
      this.rankings.set(type, ranking);
      this.binding.update();
    });
    this.onNewDay();
    return true;
  }

  protected override onNewDay(): void {
    const { activity } = this.binding;
    for (const type of activity ? this.types(activity) : []) ActivityLogic.sendGetRankInfo(type);
  }

  refresh(activity: ActivityInfo): void {
    const tab = this.view.getController('c_tab').selectedIndex;
    const type = this.types(activity)[tab];
    const ranking = this.rankings.get(type);
    const placed = ({ rank, strPlayerHead, kxBlue, aryParam: [name, value] }: ActivityRankItem) => ({
      name,
      value,
      rank,
      kxBlue,
      head: tab ? '' : strPlayerHead,
    });
    drawBoard(this.view.getChild('com_board'), {
      places: ranking?.aryRank.map(placed),
      own: ranking?.own ? placed(ranking.own) : tab ? unrankedLegion() : null,
      rewardsOf: (place) => TemplateReader.getRankAward(type, place),
    });
  }

  override tick(activity: ActivityInfo): void {
    this.view.getChild('com_board').getChild('text_time').text = timeLeft(activity);
  }
}
