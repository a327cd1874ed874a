import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TaskStatus } from '../../core/TaskStatus';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, WAITING } from '../ActivityItemInfo';
import { type ActivityRow, rowsOf, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { dayOf } from '../dayGrids';
import { drawDayOffer, goToMission, inMinutes, inMissionOrder } from '../dayRows';
import { PER_DAY } from '../rowRules';
import { isShowTreeRed as findShopsWithOffers, sevenDays as shopsOfDays } from '../dayShops';
import { DayTabs } from '../DayTabs';
import { type RowState, stateOf } from '../rowStates';
import { drawTargetRow } from '../targetRow';
import { drawTotals } from './missionTotals';

// The activity's tables, by their place in `tablesOf`.
const MISSION_TABLE = 0;
const SHOP_TABLE = 1;
const TOTALS_TABLE = 2;
const ROWS_PER_GROUP = 1000;
/** Types of the missions that count payments. */
const PAYMENT_TYPES = [41];

/**
 * Missions and offers that open day by day, and rewards for the total number of completed missions. The id of a table
 * row contains its day and its tab: 11002 is the second mission on the first tab of day 1. The last tab of a day is a
 * shop.
 *
 * `DayTabs` draws the lists of days and tabs. After a tap there, it calls `showFromTop`, and this window draws the rows of
 * the selected tab (`days.rows`). The last functions of this class describe the tabs to `DayTabs`.
 */
export class ActivityThreeDayTarget extends ActivityWindow<'ThreeDayTarget/ThreeDayTarget'> {
  protected override readonly ignoresEarlyTaps = true;
  /** The selected day and tab. */
  private readonly days = new DayTabs(this, this.view.getChild('lst_tab'), this.view.getChild('lst_tab2'));

  constructor() {
    super('ThreeDayTarget/ThreeDayTarget');
    this.view.getChild('btn_drop').onClick(this, () => openPanel(PanelManageIdx.ACTIVITY_THREE_DAY_TARGET_DROP));
  }

  /**
   * Opens the first tab with a reward to claim. If `record.param` names an item, "type:id", opens the shop that sells
   * this item.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const wantedItem = String(record?.param ?? '');
    // Leaves the tab of an earlier visit. The right one is known only after `super.onDisplay` has found the activity.
    this.days.select(0, 0);
    if (!super.onDisplay(record) || !this.days.count) return false;
    const offer = wantedItem && this.offerOf(wantedItem);
    if (offer) {
      // The shop is the last tab of its day.
      const shopTab = this.tabsOf(dayOf(offer)).length - 1;
      this.days.select(dayOf(offer), shopTab);
    } else
      this.days.selectFirstOpenRow(this.missions().filter((row) => stateOf(this.activity, row).status === CLAIMABLE));
    this.showFromTop();
    return true;
  }

  /** Finds the best offer with an item, "type:id". Offers that are not bought yet come first, then those of today. */
  private offerOf(wantedItem: string): ActivityRow | undefined {
    const { lastOpen: today } = this.days;
    const isBought = (offer: ActivityRow) => stateOf(this.activity, offer).status > WAITING;
    const isFromToday = (offer: ActivityRow) => dayOf(offer) === today;
    return this.offers()
      .filter((offer) => dayOf(offer) <= today && String(offer.item).startsWith(`${wantedItem}:`))
      .sort((a, b) => Number(isBought(a)) - Number(isBought(b)) || Number(isFromToday(b)) - Number(isFromToday(a)))[0];
  }

  get activity(): ActivityInfo {
    return this.binding.activity!;
  }

  /**
   * Called when the window opens and after each change: draws the selected tab of the selected day, which has missions
   * or a shop, and the rewards for the total number of completed missions. Missions that the server has not sent are
   * left out.
   */
  refresh(activity: ActivityInfo): void {
    const { view, days } = this;
    // After servers were merged, another activity with its own name uses this window.
    this.m_strTitle!.text = activity.temActivityDefine.name;
    const { rows, m_lastDaySelectIdx: day } = days;
    const picture = days.titlesOf(day)?.pic;
    view.getChild('com_sum').getChild('lod_img').url = picture ? ResConfig.getActivityOpenBg(String(picture)) : '';

    const showsShop = isShop(rows);
    view.getChild('lst_item').visible = !showsShop;
    view.getChild('lst_item_shop').visible = showsShop;
    const states = rows.map((row) => stateOf(activity, row));
    if (showsShop) this.drawShop(activity, states);
    else this.drawMissions(activity, inMissionOrder(states.filter(({ id }) => activity.mapItem.has(id))));

    // Tabs of shops with an offer have a red dot, until the player has opened the shop.
    findShopsWithOffers(this.offers(), activity);
    if (showsShop) shopsOfDays.wasOpened[day] = true;
    days.draw();
    const totals = rowsOf(tablesOf(activity)[TOTALS_TABLE]).map((row) => stateOf(activity, row));
    drawTotals(view.getChild('com_sum'), activity, totals);
  }

  /** Lists the missions. The button of a mission leads to the place where the player can complete it. */
  private drawMissions({ activityId, temActivityDefine: define }: ActivityInfo, missions: readonly RowState[]): void {
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) => {
      const mission = missions[index];
      const { id, row } = mission;
      const title = ComFunConfig.formateTitleByMissionType(row as never);
      const go = row.pl_id ? () => goToMission(row, this, PAYMENT_TYPES) : null;
      drawTargetRow(item, activityId, inMinutes(mission), title, { go }, () => {
        sendGetReward(activityId, id);
        ManageBasis.DataStatistics.TaskUpload(define.name, String(id), TaskStatus.CLAIMED);
      });
    });
    list.numItems = missions.length;
  }

  private drawShop({ activityId }: ActivityInfo, offers: readonly RowState[]): void {
    const list = this.view.getChild('lst_item_shop');
    list.itemRenderer = (index: number, card: UiOf<'Activity/offer_card'>) =>
      drawDayOffer(card, activityId, offers[index]);
    list.numItems = offers.length;
  }

  // Called by `DayTabs`

  showFromTop(): void {
    this.binding.refreshView();
    for (const list of ['lst_item', 'lst_item_shop'] as const) this.view.getChild(list).scrollToView(0);
  }

  /** The rows of each tab of a day: missions first, then the shop. */
  tabsOf(day: number): ActivityRow[][] {
    const rowsOfDay = [...this.missions(), ...this.offers()].filter((row) => dayOf(row) === day);
    const tabs: ActivityRow[][] = [];
    // The window cannot show a tab without rows, so the first empty tab ends the list.
    for (;;) {
      const rowsOfTab = rowsOfDay.filter((row) => tabNumberOf(row) === tabs.length);
      if (!rowsOfTab.length) return tabs;
      tabs.push(rowsOfTab);
    }
  }

  titleOf(rows: readonly ActivityRow[]): string {
    return isShop(rows) ? TemplateReader.getLanguageById(Text.DISCOUNTS) : String(rows[0].name);
  }

  /** A shop with an offer has a red dot until the player has opened it, other tabs while they have a reward to claim. */
  wantsAttention(rows: readonly ActivityRow[], day: number): boolean {
    if (isShop(rows)) return !!shopsOfDays.hasOffers[day] && !shopsOfDays.wasOpened[day];
    return rows.some((row) => stateOf(this.activity, row).status === CLAIMABLE);
  }

  private missions = () => rowsOf(tablesOf(this.activity)[MISSION_TABLE]);
  private offers = () => rowsOf(tablesOf(this.activity)[SHOP_TABLE]);
}

/** Index of the tab to which a row belongs. The thousands digit of the row's id is the number of the tab, from 1. */
const tabNumberOf = ({ id }: ActivityRow): number => Math.floor((id % PER_DAY) / ROWS_PER_GROUP) - 1;
/** Only offers of a shop have an `item`. */
const isShop = (rows: readonly ActivityRow[]) => !!rows[0] && 'item' in rows[0];
