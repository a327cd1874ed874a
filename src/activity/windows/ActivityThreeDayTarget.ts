import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage, isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { TASK_TYPE } from '../../tasks/TASK_TYPE';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { type ActivityRow, rowsOf, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { dayOf } from '../dayGrids';
import { isShowTreeRed, sevenDays } from '../dayShops';
import { drawOfferCard } from '../offerCard';
import { type RowState, stateOf } from '../rowStates';
import { drawTargetRow } from '../targetRow';

const [DISCOUNTS, DAY_CLOSED, DONE_OF, WORTH] = [108023, 108087, 105071, 108583] as const;
const MISSIONS = 0;
const SHOP = 1;
const TOKEN = '3:20090:0';
const PER_DAY = 10000;
const PER_GROUP = 1000;
const FIRST_OF_ALL = 35;
const MONEY_PAID = 41;
/** What a recharge mission says when money is not spoken of, by the amount. */
const PACKS: Record<string, TextId> = {
  6: 110075,
  30: 110076,
  68: 110077,
  98: 110078,
  128: 110079,
  328: 110080,
  648: 110081,
};

export const groupOf = ({ id }: ActivityRow): number => Math.floor((id % PER_DAY) / PER_GROUP) - 1;

/** Claimable missions first, those of a first purchase before all others; what is taken last. */
export function inMissionOrder(states: readonly RowState[]): RowState[] {
  const isFirst = ({ row, status }: RowState) => Number(row.missiontype) === FIRST_OF_ALL && status !== CLAIMED;
  const rank = (one: RowState) => (isFirst(one) ? 0 : [2, 1, 3][one.status]);
  const first = states.filter(isFirst).reverse();
  return [...first, ...states.filter((one) => !isFirst(one)).sort((a, b) => rank(a) - rank(b))];
}

/** Missions and offers that open day after day, and rewards for all that is done. */
export class ActivityThreeDayTarget extends ActivityWindow<'ThreeDayTarget/ThreeDayTarget'> {
  protected override readonly staysAWhile = true;
  private day = 0;
  private kind = 0;
  private rows: ActivityRow[] = [];

  constructor() {
    super('ThreeDayTarget/ThreeDayTarget');
    const { view } = this;
    const days = view.getChild('lst_tab');
    days.on('clickitem', this, () => {
      if (days.selectedIndex > this.lastOpen) prompt(DAY_CLOSED);
      else [this.day, this.kind] = [days.selectedIndex, 0];
      this.turn();
    });
    const groups = view.getChild('lst_tab2');
    groups.on('clickitem', this, () => {
      this.kind = groups.selectedIndex;
      this.turn();
    });
    view.getChild('btn_drop').onClick(this, () => openPanel(PanelManageIdx.ACTIVITY_THREE_DAY_TARGET_DROP));
  }

  /** The record may name a thing, "type:id", that the shop sells. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const wanted = String(record?.param ?? '');
    [this.day, this.kind] = [0, 0];
    if (!super.onDisplay(record)) return false;
    [this.day, this.kind] = this.placeOfOffer(wanted) ?? this.placeToClaim() ?? [this.lastOpen, 0];
    this.turn();
    return true;
  }

  private turn(): void {
    this.binding.update();
    for (const list of ['lst_item', 'lst_item_shop'] as const) this.view.getChild(list).scrollToView(0);
  }

  private get days(): number {
    return dayOf(rowsOf(tablesOf(this.binding.activity!)[MISSIONS]).at(-1)!) + 1;
  }

  /** The last day that has come. */
  private get lastOpen(): number {
    const { startTime } = this.binding.activity!;
    return Math.min(TimeUtil.getTimeDiffDay(CharData.getCurServerTime(), startTime), this.days - 1);
  }

  /** Where the thing is sold: best today and not yet bought. */
  private placeOfOffer(wanted: string): [day: number, group: number] | null {
    const activity = this.binding.activity!;
    const sold = rowsOf(tablesOf(activity)[SHOP])
      .filter((row) => wanted && dayOf(row) <= this.lastOpen && String(row.item).startsWith(`${wanted}:`))
      .map((row) => {
        const isBought = stateOf(activity, row).status > WAITING;
        return { row, score: (isBought ? 10 : 0) + (dayOf(row) === this.lastOpen ? 0 : 1) };
      })
      .sort((a, b) => a.score - b.score);
    return sold.length ? [dayOf(sold[0].row), this.groupsOf(dayOf(sold[0].row)).length - 1] : null;
  }

  private placeToClaim(): [day: number, group: number] | null {
    const activity = this.binding.activity!;
    const found = rowsOf(tablesOf(activity)[MISSIONS])
      .filter((row) => dayOf(row) <= this.lastOpen && stateOf(activity, row).status === CLAIMABLE)
      .sort((a, b) => a.id - b.id)[0];
    return found ? [dayOf(found), groupOf(found)] : null;
  }

  /** The rows of a day by group. */
  private groupsOf(day: number): ActivityRow[][] {
    const groups: ActivityRow[][] = [];
    for (const row of this.rows) if (dayOf(row) === day) (groups[groupOf(row)] ??= []).push(row);
    const gap = groups.findIndex((group) => !group);
    return gap < 0 ? groups : groups.slice(0, gap);
  }

  private isShop = (group: readonly ActivityRow[] | undefined) => !!group?.[0] && 'item' in group[0];

  refresh(activity: ActivityInfo): void {
    const { view, day } = this;
    const [missions, shop, sums] = tablesOf(activity).map((table) => rowsOf(table));
    this.rows = [...missions, ...shop];
    isShowTreeRed(shop, activity);
    const groups = this.groupsOf(day);
    const rows = groups[this.kind] ?? [];
    const states = rows.map((row) => stateOf(activity, row));
    const isShop = this.isShop(rows);
    if (isShop) sevenDays.seen[day] = true;
    this.drawDays(activity);
    this.drawGroups(activity, groups);
    const [list, offers] = [view.getChild('lst_item'), view.getChild('lst_item_shop')];
    [list.visible, offers.visible] = [!isShop, isShop];
    if (isShop) this.drawShop(activity, states);
    else this.drawMissions(activity, inMissionOrder(states.filter(({ id }) => activity.mapItem.has(id))));
    this.drawSums(
      activity,
      sums.map((row) => stateOf(activity, row)),
    );
  }

  private drawDays(activity: ActivityInfo): void {
    const list = this.view.getChild('lst_tab');
    list.setRenderer(this, (index: number, item: UiOf<'ThreeDayTarget/ThreeDayTarget.lst_tab_item'>) => {
      const title = TemplateReader.getTemplateById(
        tablesOf(activity)[MISSIONS],
        (index + 1) * PER_DAY + PER_GROUP + 1,
      ) as ActivityRow | undefined;
      const isOpenDay = index <= this.lastOpen;
      item.setPage('c_open', isOpenDay ? 0 : 1);
      item.getChild('text_title').text = String(title?.title ?? '');
      item.getChild('text_name').text = isOpenDay ? String(title?.title2 ?? '') : '';
      const groups = this.groupsOf(index);
      item.showRedPoint(isOpenDay && groups.some((group) => this.wantsAttention(activity, index, group)));
    });
    list.numItems = this.days;
    list.selectedIndex = this.day;
  }

  private wantsAttention(activity: ActivityInfo, day: number, group: readonly ActivityRow[]): boolean {
    if (this.isShop(group)) return !!sevenDays.tips[day] && !sevenDays.seen[day];
    return group.some((row) => stateOf(activity, row).status === CLAIMABLE);
  }

  private drawGroups(activity: ActivityInfo, groups: readonly ActivityRow[][]): void {
    const list = this.view.getChild('lst_tab2');
    list.setRenderer(this, (index: number, item: UiOf<'ThreeDayTarget/ThreeDayTarget.lst_tab2_item'>) => {
      const group = groups[index];
      item.getChild('text_title').text = this.isShop(group)
        ? TemplateReader.getLanguageById(DISCOUNTS)
        : String(group[0].name);
      item.showRedPoint(this.wantsAttention(activity, this.day, group));
    });
    list.numItems = groups.length;
    list.selectedIndex = this.kind;
  }

  private drawMissions(activity: ActivityInfo, missions: readonly RowState[]): void {
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) => {
      const { row } = missions[index];
      const title = ComFunConfig.formateTitleByMissionType(row as never);
      const go = row.pl_id ? () => this.goTo(row) : null;
      drawTargetRow(item, activity.activityId, missions[index], title, { go });
    });
    list.numItems = missions.length;
  }

  private goTo({ level, missiontype, target, pl_id, pl_param }: ActivityRow): void {
    if (!FunctionManage.inst.IsOpenEx(String(level), true)) return;
    ManageBasis.PopPanelLogic?.stopPopPanel();
    if (CharData.isColorGoldSwitch() && Number(missiontype) === MONEY_PAID) {
      const text = PACKS[String(target)];
      if (text) prompt(text);
    } else ManageBasis.PanelManage.Jump(String(pl_id), String(pl_param), this);
  }

  private drawShop({ activityId }: ActivityInfo, offers: readonly RowState[]): void {
    const list = this.view.getChild('lst_item_shop');
    list.itemRenderer = (index: number, card: UiOf<'Activity/offer_card'>) => {
      const { id, row, status } = offers[index];
      const [goods, cost] = [String(row.item), String(row.cost)];
      const worth = String(row.discount).split(':')[2];
      drawOfferCard(
        card,
        {
          id,
          title: String(row.desc),
          rewards: goods,
          status: status === WAITING ? WAITING : CLAIMED,
          note: TemplateReader.getLanguageById2(WORTH, worth),
          badge: `-${Math.round(100 - (100 * Number(cost.split(':')[2])) / Number(worth))}%`,
        },
        { cost, taken: Text.SOLD_OUT, buy: () => ActivityLogic.sendGetReward(activityId, id, goods, cost, 1) },
      );
    };
    list.numItems = offers.length;
  }

  private drawSums({ activityId, mapOtherInfo: { doneNum: done = 0 } }: ActivityInfo, sums: readonly RowState[]): void {
    const targetOf = (at: number) => Number(sums[at]?.row.target ?? 0);
    const next = sums.findIndex((_sum, at) => targetOf(at) > done);
    const goal = targetOf(next < 0 ? sums.length - 1 : next);
    this.view.getChild('com_sum').getChild('text_num').text = TemplateReader.getLanguageById2(
      DONE_OF,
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

/** Where the activity's tokens come from. */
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
    return true;
  }
}
