import { sendGetActivityUpdateResultInfo } from '../runningActivities';
import { sendGetReward } from '../claims';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { rowsOf, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { inClaimOrder, type RowState, stateOf } from '../rowStates';
import { drawScore } from '../scoreBar';
import { MissionCityRenderer, MissionCityWarRenderer, Tab } from './gloryMissions';

const TAB_TITLES: readonly TextId[] = [Text.HEROES, 110346, 110347];
/** Index of the tab `HEROES`. */
const FIRST_TAB = 0;
const MS_BETWEEN_REQUESTS = 60_000;

const SORT_BY_TAB: Record<Tab, (states: readonly RowState[]) => readonly RowState[]> = {
  [Tab.HEROES]: (states) => states,
  [Tab.CITIES]: sortCity,
  [Tab.WARS]: inClaimOrder,
};

/**
 * Missions for heroes, cities and city wars, each on a tab of its own. A mission names its goal in the column `aim`:
 * "2,1001" requires two stars for hero 1001, and for a war the column lists cities to conquer. Missions bring points,
 * for which there are reward boxes.
 *
 * In city wars, the progress of the whole legion counts. The window requests it when it opens, and draws it when the
 * reply arrives.
 */
export class ActivityCityGlory extends ActivityWindow<'Activity/Couple'> {
  protected override readonly ignoresEarlyTaps = true;
  protected override readonly closesAtEnd = true;
  /** Index of the first shown mission with a reward to claim, or -1. */
  private firstClaimable = -1;

  constructor() {
    super('Activity/Couple', [
      GameEventType.CITY_UPDATE,
      GameEventType.CITY_UPDATE_ALL,
      GameEventType.HERO_STATUS_UPDATE,
      GameEventType.ACTIVITY_RESULTINFO_UPDATE,
    ]);
    this.view.getController('c_type').on('change', this, this.showFirstReward);
  }

  /** Opens the window at its first tab. The progress of the legion is requested now and once more after a minute. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    this.view.setPage('c_type', FIRST_TAB);
    if (!super.onDisplay(record)) return false;
    this.showFirstReward();
    this.onTimeUpdataActivity();
    timer.once(MS_BETWEEN_REQUESTS, this, this.onTimeUpdataActivity);
    // Another legion has other progress.
    for (const event of [GameEventType.LEGION_EXIT, GameEventType.LEGION_UPDATE])
      GameEventManager.on(event, this, this.onTimeUpdataActivity);
    return true;
  }

  /** Requests the progress of the whole legion. */
  private onTimeUpdataActivity(): void {
    sendGetActivityUpdateResultInfo(this.binding.m_activityId);
  }

  protected override onNewDay(): void {
    this.onTimeUpdataActivity();
  }

  private get tab(): Tab {
    return this.view.getController('c_type').selectedIndex + 1;
  }

  /** Redraws the window, and scrolls to the first mission with a reward to claim. */
  private showFirstReward(): void {
    this.binding.refreshView();
    const list = this.tab === Tab.WARS ? 'lst_answer' : 'lst_city';
    this.view.getChild(list).scrollToView(Math.max(this.firstClaimable, 0));
  }

  /**
   * Called when the window opens and after each change: draws the missions of the selected tab, and the reward boxes
   * for the points that missions bring.
   */
  refresh(activity: ActivityInfo): void {
    const { view, tab } = this;
    const { activityId } = activity;
    const [missionTable, boxTable] = tablesOf(activity);
    const missions = this.missionsOf(activity, missionTable);
    this.m_strTitle!.text = activity.temActivityDefine.name;
    this.drawTabs(missions);

    // Only the window of the hero couples, which uses the same component, needs this list.
    view.getChild('lst_two').visible = false;
    view.getChild('lst_city').visible = tab !== Tab.WARS;
    view.getChild('lst_answer').visible = tab === Tab.WARS;
    const shown = SORT_BY_TAB[tab](missions.filter(({ row }) => Number(row.tab) === tab));
    // `showFirstReward` scrolls to this mission.
    this.firstClaimable = shown.findIndex(({ status }) => status === CLAIMABLE);
    if (tab === Tab.WARS) {
      const list = view.getChild('lst_answer');
      list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) =>
        MissionCityWarRenderer(item, activityId, shown[index], this),
      );
      list.numItems = shown.length;
    } else {
      const list = view.getChild('lst_city');
      list.setRenderer(this, (index: number, item: UiOf<'Activity/glory_card'>) =>
        MissionCityRenderer(item, activityId, shown[index], this),
      );
      list.numItems = shown.length;
    }
    this.drawPoints(activity, boxTable);
  }

  /** The missions that the server has sent. In city wars, the progress of the whole legion counts. */
  private missionsOf(activity: ActivityInfo, table: string): RowState[] {
    const missions = rowsOf(table).map((row) => stateOf(activity, row));
    return missions
      .filter(({ id }) => activity.mapItem.has(id))
      .map((mission) => (Number(mission.row.tab) === Tab.WARS ? this.withLegionProgress(activity, mission) : mission));
  }

  /** Uses the progress of the whole legion, unless the server already lets the player claim the reward. */
  private withLegionProgress({ resultInfo }: ActivityInfo, mission: RowState): RowState {
    const legionResult = resultInfo.mapActivityDatas.get(mission.id);
    if (!legionResult || mission.status !== WAITING) return mission;
    const count = Number(legionResult.proc);
    const goal = Number(legionResult.totalproc);
    const isReached = goal > 0 && count >= goal;
    return { ...mission, count, goal, status: isReached ? CLAIMABLE : WAITING };
  }

  /** Draws the tabs, with a red dot on each tab that has a reward to claim. */
  private drawTabs(missions: readonly RowState[]): void {
    const tabs = this.view.getChild('lst_left');
    tabs.setRenderer(this, (index: number, item: UiOf<'Activity/Couple.lst_left_item'>) => {
      const missionsOfTab = missions.filter(({ row }) => Number(row.tab) === index + 1);
      item.text = TemplateReader.getLanguageById(TAB_TITLES[index]);
      item.showRedPoint(missionsOfTab.some(({ status }) => status === CLAIMABLE));
    });
    tabs.numItems = TAB_TITLES.length;
    tabs.selectedIndex = this.tab - 1;
  }

  /** Draws the player's points, and the reward boxes for them. The server sends the points with each box. */
  private drawPoints(activity: ActivityInfo, boxTable: string): void {
    const boxes = rowsOf(boxTable).map((row) => stateOf(activity, row));
    const score = Math.max(0, ...boxes.map(({ count }) => count));
    const scoreBoxes = boxes.map(({ row, status }) => ({
      title: String(row.cost),
      cost: Number(row.cost),
      rewards: String(row.rewards),
      status,
    }));
    drawScore(this.view.getChild('com_under'), score, scoreBoxes, (at) =>
      sendGetReward(activity.activityId, boxes[at].id),
    );
  }
}

/**
 * Sorts missions: claimable ones first, claimed ones last. Missions of the same state are sorted by progress, the
 * highest first.
 */
function sortCity(states: readonly RowState[]): RowState[] {
  const order = [CLAIMABLE, WAITING, CLAIMED];
  const rank = ({ status }: RowState) => order.indexOf(status);
  return [...states].sort(
    (a, b) => rank(a) - rank(b) || b.count - a.count || Number(a.row.sort) - Number(b.row.sort) || a.id - b.id,
  );
}
