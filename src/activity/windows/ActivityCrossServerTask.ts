import { sendGetActivityUpdateResultInfo } from '../runningActivities';
import { sendGetReward } from '../claims';
import type { ComPublicData } from '../../core/ComPublicData';
import { explain } from '../../core/explain';
import { GameEventType } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { type ActivityInfo, STATUS_RUNNING } from '../ActivityInfo';
import { CLAIMABLE, WAITING } from '../ActivityItemInfo';
import { type ActivityRow, rowsOf, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { dayOf, getActMaxNum } from '../dayGrids';
import { drawDayOffer, goToMission, inMinutes, inMissionOrder } from '../dayRows';
import { PER_DAY } from '../rowRules';
import { crossDays as shopsOfDays, isShowCrossRed as findShopsWithOffers } from '../dayShops';
import { DayTabs } from '../DayTabs';
import { isDailyReward } from '../preheatRules';
import { type RowState, stateOf as sentStateOf } from '../rowStates';
import type { WayOn } from '../stateButton';
import { drawTargetRow } from '../targetRow';
import { drawDailyRewards } from './dailyRewards';

const DAILY_REWARDS_TEXT = 108585;
const MS_BETWEEN_REQUESTS = 60_000;
/** Place of the shop's table in `tablesOf`. */
const SHOP_TABLE = 1;
const ROWS_PER_GROUP = 1000;
/**
 * Groups of rows in the order of the tabs: daily rewards, two groups of missions, the shop. The group is the thousands
 * digit of the row id.
 */
const GROUPS = [5, 1, 2, 4];
/** Types of the missions that count payments. */
const PAYMENT_TYPES = [41, 1011];

/** What a tab lists. */
enum Kind {
  DAILY_REWARDS,
  MISSIONS,
  SHOP,
}

/**
 * Window for the days before a season (contest of four servers), with rewards, missions and offers for each day. The id
 * of a table row contains its day and its group: 14002 is the second offer in the shop (group 4) of day 1. Each group
 * has a tab.
 *
 * `DayTabs` draws the lists of days and tabs. After a tap there, it calls `showFromTop`, and this window draws the rows of
 * the selected tab (`days.rows`). The last functions of this class describe the tabs to `DayTabs`.
 */
export class ActivityCrossServerTask extends ActivityWindow<'ActivityCross/CrossPreheat'> {
  protected override readonly ignoresEarlyTaps = true;
  /** The selected day and tab. */
  private readonly days = new DayTabs(this, this.view.getChild('lst_tab'), this.view.getChild('lst_tab2'));

  constructor() {
    super('ActivityCross/CrossPreheat', [GameEventType.ACTIVITY_RESULTINFO_UPDATE]);
    const today = this.view.getChild('com_rewards');
    today.getChild('lod_bg').url = ResConfig.getActivityOpenBg('CrossMission_bg');
    const help = today.getChild('btn_jump');
    help.onClick(this, () => explain(Text.SEASON_HELP, help));
  }

  /** Opens the first tab with a reward to claim. The results are requested now and once more after a minute. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    this.days.select(0, 0);
    if (!super.onDisplay(record) || !this.days.count) return false;
    this.requestResults();
    timer.once(MS_BETWEEN_REQUESTS, this, this.requestResults);
    this.days.selectFirstOpenRow(this.allRows().filter((row) => this.stateOf(row).status === CLAIMABLE));
    this.showFromTop();
    return true;
  }

  private requestResults(): void {
    sendGetActivityUpdateResultInfo(this.binding.m_activityId);
  }

  protected override onNewDay(): void {
    this.requestResults();
  }

  get activity(): ActivityInfo {
    return this.binding.activity!;
  }

  private allRows = () => tablesOf(this.activity).flatMap((table) => rowsOf(table));

  /**
   * Called when the window opens and after each change: draws the tabs, and for the selected day its daily rewards, its
   * missions or its shop.
   */
  refresh(activity: ActivityInfo): void {
    const { view, days } = this;
    const { rows, m_lastDaySelectIdx: selectedDay, lastOpen: today } = days;
    const kind = kindOf(rows[0]);
    // Tabs of shops with an offer have a red dot, until the player has opened the shop.
    findShopsWithOffers(rowsOf(tablesOf(activity)[SHOP_TABLE]), activity);
    if (kind === Kind.SHOP) shopsOfDays.wasOpened[selectedDay] = true;

    const states = rows.map((row) => this.stateOf(row));
    view.getChild('com_rewards').visible = kind === Kind.DAILY_REWARDS;
    view.getChild('lst_mission').visible = kind === Kind.MISSIONS;
    view.getChild('lst_shop').visible = kind === Kind.SHOP;
    if (kind === Kind.SHOP) this.drawShop(activity, states);
    else if (kind === Kind.MISSIONS) this.drawMissions(activity, inMissionOrder(states));
    else
      drawDailyRewards(view.getChild('com_rewards'), states, selectedDay, {
        isOver: selectedDay < today,
        wayOn: (row) => this.wayOn(row),
        claim: (id) => sendGetReward(activity.activityId, id),
      });
    days.draw();
  }

  /** Lists the missions. A mission that leads nowhere has no button until its reward can be claimed. */
  private drawMissions({ activityId }: ActivityInfo, missions: readonly RowState[]): void {
    const list = this.view.getChild('lst_mission');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) => {
      const mission = missions[index];
      const { row, status } = mission;
      const placeOfMission = this.wayOn(row);
      // The server counts some missions in seconds, but players see minutes.
      drawTargetRow(item, activityId, inMinutes(mission), String(row.desc), placeOfMission);
      const leadsSomewhere = !!placeOfMission.go;
      item.getChild('btn_ok').visible = leadsSomewhere || status !== WAITING;
    });
    list.numItems = missions.length;
  }

  /** Where the button of a row leads before its reward can be claimed. Some rows lead nowhere. */
  private wayOn(row: ActivityRow): WayOn {
    const hasPlace = row.pl_id && row.pl_param;
    return { go: hasPlace ? () => goToMission(row, this, PAYMENT_TYPES) : null };
  }

  private drawShop({ activityId }: ActivityInfo, offers: readonly RowState[]): void {
    const list = this.view.getChild('lst_shop');
    list.itemRenderer = (index: number, card: UiOf<'Activity/offer_card'>) =>
      drawDayOffer(card, activityId, offers[index]);
    list.numItems = offers.length;
  }

  /** State of a row. While the server sends `WAITING`, a daily reward or a mission may already be claimable. */
  private stateOf(row: ActivityRow): RowState {
    const state = sentStateOf(this.activity, row);
    const kind = kindOf(row);
    if (state.status !== WAITING || kind === Kind.SHOP) return state;
    const isRunning = this.activity.status === STATUS_RUNNING;
    if (kind === Kind.MISSIONS) return this.missionState(state, isRunning);
    const hasDayCome = dayOf(row) <= this.days.lastOpen;
    const hasVipLevel = CharData.vipLv >= Number(row.vip || 0);
    return { ...state, status: isRunning && hasDayCome && hasVipLevel ? CLAIMABLE : WAITING };
  }

  /** Adds the progress of a mission, which comes from the results that the server sends to all players. */
  private missionState(mission: RowState, isRunning: boolean): RowState {
    const { id, row } = mission;
    const result = this.activity.resultInfo.mapActivityDatas.get(id);
    const count = Math.max(Number(result?.proc ?? 0), mission.count);
    const goal = Number(getActMaxNum(String(row.target), String(row.missiontype)));
    const isReached = result && count > 0 && count >= goal;
    return { ...mission, count, goal, status: isRunning && isReached ? CLAIMABLE : WAITING };
  }

  // Called by `DayTabs`

  showFromTop(): void {
    this.binding.refreshView();
    for (const list of ['lst_mission', 'lst_shop'] as const) this.view.getChild(list).scrollToView(0);
  }

  /** The rows of each tab of a day. Tabs without rows are left out. */
  tabsOf(day: number): ActivityRow[][] {
    const rows = this.allRows().filter((row) => dayOf(row) === day);
    const groupOf = ({ id }: ActivityRow) => Math.floor((id % PER_DAY) / ROWS_PER_GROUP);
    return GROUPS.map((group) => rows.filter((row) => groupOf(row) === group)).filter((tabRows) => tabRows.length);
  }

  titleOf([firstRow]: readonly ActivityRow[]): string {
    if (kindOf(firstRow) === Kind.DAILY_REWARDS) return TemplateReader.getLanguageById(DAILY_REWARDS_TEXT);
    return String(firstRow.name || TemplateReader.getLanguageById(Text.DISCOUNTS));
  }

  /** A tab has a red dot while it has a reward to claim. A shop also has it until the player has opened it. */
  wantsAttention(rows: readonly ActivityRow[], day: number): boolean {
    const isUnopenedShop = kindOf(rows[0]) === Kind.SHOP && shopsOfDays.hasOffers[day] && !shopsOfDays.wasOpened[day];
    return isUnopenedShop || rows.some((row) => this.stateOf(row).status === CLAIMABLE);
  }
}

/** All rows of a tab are of the same kind. Only offers of a shop have an `item`. */
function kindOf(row: ActivityRow | undefined): Kind {
  if (row && isDailyReward(row)) return Kind.DAILY_REWARDS;
  return row && 'item' in row ? Kind.SHOP : Kind.MISSIONS;
}
