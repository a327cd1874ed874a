import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventType } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { firstRows, rowsOf, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { getData } from '../heldActivities';
import { drawOfferCard } from '../offerCard';
import { type RowState, stateOf } from '../rowStates';
import { drawTargetRow } from '../targetRow';
import type { ActivityTreasureData } from './ActivityTreasureData';

const CHAPTER_TEXT = 105724;
const PROGRESS_TEXT = 108538;
const TASK = 1;
const OFFERS = [2, 3];
const BEST = 1;

/** Sorts rows: claimable ones first, claimed ones last, otherwise in the order of the table. */
function inOrder(states: readonly RowState[]): RowState[] {
  const rank = ({ status }: RowState) => [1, 0, 2][status];
  return [...states].sort((a, b) => rank(a) - rank(b) || Number(a.row.sort) - Number(b.row.sort) || a.id - b.id);
}

/** Tasks and offers of the treasure hunt. */
export class ActivityTreasureExp extends ActivityWindow<'Welfare/TreasureExp'> {
  private offers: RowState[] = [];

  constructor() {
    super('Welfare/TreasureExp', [GameEventType.RECHARGE_UPDATA]);
  }

  override onDisplay(record: ActivityTreasureData): boolean {
    this.view.setPage('c_type', Math.max(record.type - 1, 0));
    this.offers = [];
    return super.onDisplay(Object.assign(record, { tab: record.activityId }));
  }

  refresh(activity: ActivityInfo): void {
    const { activityId } = activity;
    const states = rowsOf(tablesOf(activity)[1], activity.worldLv)
      .filter(({ id }) => activity.mapItem.has(id))
      .map((row) => stateOf(activity, row));
    const tasks = inOrder(states.filter(({ row }) => Number(row.type) === TASK));
    const sorted = inOrder(states.filter(({ row }) => OFFERS.includes(Number(row.type))));
    const offers = (this.offers = keepRows(this.offers, sorted, ({ id }) => id));
    const waits = (rows: readonly RowState[]) => rows.some(({ status }) => status === CLAIMABLE);
    this.view.getChild('btn_tab_act').showRedPoint(waits(tasks));
    this.view.getChild('btn_tab_buy').showRedPoint(waits(offers));
    const list = this.view.getChild('lst_act');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) =>
      this.onRenderActItem(item, activityId, tasks[index]),
    );
    list.numItems = tasks.length;
    const shop = this.view.getChild('lst_buy');
    shop.itemRenderer = (index: number, card: UiOf<'Activity/offer_card'>) =>
      this.onRenderShopItem(card, activityId, offers[index]);
    shop.numItems = offers.length;
  }

  private onRenderActItem(item: UiOf<'Activity/target_row'>, activityId: number, task: RowState): void {
    const { row, count, goal } = task;
    const title =
      row.title || TemplateReader.getLanguageById2(PROGRESS_TEXT, ComFunConfig.frameColorCurrAndNeed3(count, goal));
    drawTargetRow(item, activityId, task, String(title), { go: () => this.toDailyTasks() });
  }

  private onRenderShopItem(card: UiOf<'Activity/offer_card'>, activityId: number, { id, row, status }: RowState): void {
    const claim = () => ActivityLogic.sendGetReward(activityId, id);
    drawOfferCard(
      card,
      { id, title: String(row.title), rewards: String(row.rewards), status },
      {
        product: Number(row.recharge),
        ext: `${activityId}_${id}`,
        cost: String(row.cost ?? ''),
        buy: claim,
        activityId,
        taken: Text.SOLD_OUT,
      },
      claim,
    );
  }

  private toDailyTasks(): void {
    const row = FunctionManage.inst.getMixFunctionTm(FunctionManageIdx.TASK_DAILY);
    if (row) ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param, this);
  }
}

/** The best prize of each chapter, and whether the player has found it. */
export class ActivityTreasureBest extends QF_Window<'Welfare/Treasureskim'> {
  constructor() {
    super('Welfare/Treasureskim');
  }

  override onDisplay(record: ActivityTreasureData): boolean {
    super.onDisplay(record);
    const activity = getData(record.activityId);
    if (!activity) return false;
    const prizes = firstRows(activity, activity.worldLv).filter(({ grade }) => Number(grade) === BEST);
    const found = new Set([...activity.mapItem.values()].map(({ proc }) => Number(proc)));
    const list = this.view.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Welfare/Treasureskim.lst_rewards_item'>) => {
      const { id, type } = prizes[index];
      const rewards = activity.filled(prizes[index].rewards);
      item.setPage('c_type', found.has(id) ? 0 : 1);
      item.getChild('text_number').text = TemplateReader.getLanguageById2(CHAPTER_TEXT, Number(type));
      ComSlot.setComSlot(item.getChild('btn_best'), rewards);
      item.getChild('text_name').text = itemRow(Number(rewards.split(':')[1]))?.name ?? '';
    });
    list.numItems = prizes.length;
    list.scrollToView(Math.max(record.type - 1, 0));
    return true;
  }
}
