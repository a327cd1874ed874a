import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TaskStatus } from '../../core/TaskStatus';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { GuideMissionLogic } from '../../tasks/GuideMissionLogic';
import { TASK_TYPE } from '../../tasks/TASK_TYPE';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { type ActivityRow, rowsOf, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { dayOf } from '../dayGrids';
import { drawDayOffer, goToMission, inMinutes, inMissionOrder } from '../dayRows';
import { PER_DAY } from '../rowRules';
import { isShowTreeRed, sevenDays } from '../dayShops';
import { DayTabs } from '../DayTabs';
import { type RowState, stateOf } from '../rowStates';
import { drawTargetRow } from '../targetRow';

const MISSION_TABLE = 0;
const SHOP_TABLE = 1;
const TOTALS_TABLE = 2;
const TOKEN = '3:20090:0';
const ROWS_PER_GROUP = 1000;
const PAYMENT_TYPES = [41];

const groupOf = ({ id }: ActivityRow): number => Math.floor((id % PER_DAY) / ROWS_PER_GROUP) - 1;
const isShop = (rows: readonly ActivityRow[]) => !!rows[0] && 'item' in rows[0];

/** Missions and offers that open day by day, and rewards for the total number of completed missions. */
export class ActivityThreeDayTarget extends ActivityWindow<'ThreeDayTarget/ThreeDayTarget'> {
  protected override readonly ignoresEarlyTaps = true;
  private readonly days = new DayTabs(this, this.view.getChild('lst_tab'), this.view.getChild('lst_tab2'));

  constructor() {
    super('ThreeDayTarget/ThreeDayTarget');
    this.view.getChild('btn_drop').onClick(this, () => openPanel(PanelManageIdx.ACTIVITY_THREE_DAY_TARGET_DROP));
  }

  /** `record.param` can name an item, "type:id". The window then opens the shop that sells this item. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const wanted = String(record?.param ?? '');
    this.days.choose(0, 0);
    if (!super.onDisplay(record) || !this.days.count) return false;
    const offer = wanted && this.offerOf(wanted);
    if (offer) this.days.choose(dayOf(offer), this.tabsOf(dayOf(offer)).length - 1);
    else this.days.chooseRow(this.missions().filter((row) => stateOf(this.activity, row).status === CLAIMABLE));
    this.showFromTop();
    return true;
  }

  get activity(): ActivityInfo {
    return this.binding.activity!;
  }

  private missions = () => rowsOf(tablesOf(this.activity)[MISSION_TABLE]);
  private offers = () => rowsOf(tablesOf(this.activity)[SHOP_TABLE]);

  showFromTop(): void {
    this.binding.update();
    for (const list of ['lst_item', 'lst_item_shop'] as const) this.view.getChild(list).scrollToView(0);
  }

  /**
   * Finds the offer that contains the item `wanted`. Offers that are not bought yet are preferred, then those of today.
   */
  private offerOf(wanted: string): ActivityRow | undefined {
    const { lastOpen } = this.days;
    const score = (row: ActivityRow) =>
      (stateOf(this.activity, row).status > WAITING ? 10 : 0) + (dayOf(row) === lastOpen ? 0 : 1);
    return this.offers()
      .filter((row) => dayOf(row) <= lastOpen && String(row.item).startsWith(`${wanted}:`))
      .sort((a, b) => score(a) - score(b))[0];
  }

  tabsOf(day: number): ActivityRow[][] {
    const groups: ActivityRow[][] = [];
    for (const row of [...this.missions(), ...this.offers()])
      if (dayOf(row) === day) (groups[groupOf(row)] ??= []).push(row);
    const gap = groups.findIndex((group) => !group);
    return gap < 0 ? groups : groups.slice(0, gap);
  }

  titleOf(rows: readonly ActivityRow[]): string {
    return isShop(rows) ? TemplateReader.getLanguageById(Text.DISCOUNTS) : String(rows[0].name);
  }

  wantsAttention(rows: readonly ActivityRow[], day: number): boolean {
    if (isShop(rows)) return !!sevenDays.tips[day] && !sevenDays.seen[day];
    return rows.some((row) => stateOf(this.activity, row).status === CLAIMABLE);
  }

  refresh(activity: ActivityInfo): void {
    const { view, days } = this;
    // After servers were merged, another activity with its own name uses this window.
    this.m_strTitle!.text = activity.temActivityDefine.name;
    const picture = days.titlesOf(days.m_lastDaySelectIdx)?.pic;
    view.getChild('com_sum').getChild('lod_img').url = picture ? ResConfig.getActivityOpenBg(String(picture)) : '';
    isShowTreeRed(this.offers(), activity);
    const { rows } = days;
    const states = rows.map((row) => stateOf(activity, row));
    const list = view.getChild('lst_item');
    const offers = view.getChild('lst_item_shop');
    [list.visible, offers.visible] = [!isShop(rows), isShop(rows)];
    if (isShop(rows)) {
      sevenDays.seen[days.m_lastDaySelectIdx] = true;
      this.drawShop(activity, states);
    } else this.drawMissions(activity, inMissionOrder(states.filter(({ id }) => activity.mapItem.has(id))));
    days.draw();
    this.drawSums(
      activity,
      rowsOf(tablesOf(activity)[TOTALS_TABLE]).map((row) => stateOf(activity, row)),
    );
  }

  private drawMissions({ activityId, temActivityDefine: define }: ActivityInfo, missions: readonly RowState[]): void {
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) => {
      const { id, row } = missions[index];
      const title = ComFunConfig.formateTitleByMissionType(row as never);
      const go = row.pl_id ? () => goToMission(row, this, PAYMENT_TYPES) : null;
      drawTargetRow(item, activityId, inMinutes(missions[index]), title, { go }, () => {
        ActivityLogic.sendGetReward(activityId, id);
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

  private drawSums({ activityId, mapOtherInfo: { doneNum: done = 0 } }: ActivityInfo, sums: readonly RowState[]): void {
    const targetOf = (at: number) => Number(sums[at]?.row.target ?? 0);
    const next = sums.findIndex((_sum, at) => targetOf(at) > done);
    const goal = targetOf(next < 0 ? sums.length - 1 : next);
    this.view.getChild('com_sum').getChild('text_num').text = TemplateReader.getLanguageById2(
      Text.COUNT_OF_MOST,
      Math.min(done, goal),
      goal,
    );
    const list = this.view.getChild('com_sum').getChild('lst_slot');
    list.setRenderer(this, (index: number, item: UiOf<'ThreeDayTarget/ThreeDayTarget.com_sum.lst_slot_item'>) => {
      const { id, row, status } = sums[index];
      const reward = String(row.rewards);
      const before = targetOf(index - 1);
      item.name = `sum_${id}`;
      item.setPage('c_state', status);
      item.showRedPoint(status === CLAIMABLE);
      ComSlot.setComSlot(item.getChild('com_slot_cumulative'), reward).setOnClick(false);
      const bar = item.getChild('bar_num');
      [bar.max, bar.value] = [targetOf(index) - before, Math.max(done - before, 0)];
      item.offAll(this);
      item.onClick(this, () => {
        const [type, thing, count] = reward.split(':').map(Number);
        if (status === CLAIMABLE) ActivityLogic.sendGetReward(activityId, id);
        else ComSlot.ShowItemInfo(type, thing, count);
      });
    });
    list.numItems = sums.length;
  }
}

/** Shows where the player gets the tokens of the activity. */
export class ActivityThreeDayTargetDrop extends QF_Window<'ThreeDayTarget/com_drop_layer'> {
  constructor() {
    super('ThreeDayTarget/com_drop_layer');
    const { view } = this;
    for (const at of [1, 2, 3, 4] as const) ComSlot.setComSlot(view.getChild(`com_slot_item${at}`), TOKEN);
    const leadTo = (panel: PanelManageIdx, fields: object) => () => {
      ManageBasis.PanelManage.hideAllNoMainUI();
      openPanel(panel, fields);
    };
    view.getChild('btn_jump3').onClick(this, leadTo(PanelManageIdx.TASK_DLG, { taskType: TASK_TYPE.ACHIEVEMENT }));
    view.getChild('btn_jump4').onClick(this, leadTo(PanelManageIdx.GUIDE_MISSION_DETAIL, {}));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.view.getChild('btn_jump3').visible = isOpen(FunctionManageIdx.TASK_ACHIEVEMENT);
    // When all guide missions are done, their window would be empty.
    this.view.getChild('btn_jump4').visible = GuideMissionLogic.getMissionArrInfo().length > 0;
    return true;
  }
}
