import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventType } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { rowsOf, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { drawOfferCard } from '../offerCard';
import { type RowState, stateOf } from '../rowStates';
import { drawTargetRow } from '../targetRow';
import type { ActivityTreasureData } from './ActivityTreasureData';

const PROGRESS_TEXT = 108538;
// Column `type` of the second table
const TASK = 1;
const OFFERS = [2, 3];

/**
 * Tasks and offers of the treasure hunt, on two tabs. Both are rows in the second table of the activity, where the
 * column `type` tells them apart.
 */
export class ActivityTreasureExp extends ActivityWindow<'Welfare/TreasureExp'> {
  /** The offers in the order in which they are shown. */
  private offers: RowState[] = [];

  constructor() {
    super('Welfare/TreasureExp', [GameEventType.RECHARGE_UPDATA]);
  }

  /** Opens the tasks (`record.type` 1) or the shop (2). */
  override onDisplay(record: ActivityTreasureData): boolean {
    this.view.setPage('c_type', Math.max(record.type - 1, 0));
    // An empty list is sorted anew.
    this.offers = [];
    return super.onDisplay(Object.assign(record, { tab: record.activityId }));
  }

  /** Lists the tasks and the offers. While the window is open, offers keep their places, also after a purchase. */
  refresh(activity: ActivityInfo): void {
    const { activityId } = activity;
    const [, tasksAndOffers] = tablesOf(activity);
    const states = rowsOf(tasksAndOffers, activity.worldLv)
      .filter(({ id }) => activity.mapItem.has(id))
      .map((row) => stateOf(activity, row));
    const tasks = inOrder(states.filter(({ row }) => Number(row.type) === TASK));
    const sortedOffers = inOrder(states.filter(({ row }) => OFFERS.includes(Number(row.type))));
    const offers = (this.offers = keepRows(this.offers, sortedOffers, ({ id }) => id));
    const hasReward = (rows: readonly RowState[]) => rows.some(({ status }) => status === CLAIMABLE);
    this.view.getChild('btn_tab_act').showRedPoint(hasReward(tasks));
    this.view.getChild('btn_tab_buy').showRedPoint(hasReward(offers));
    const taskList = this.view.getChild('lst_act');
    taskList.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) =>
      this.onRenderActItem(item, activityId, tasks[index]),
    );
    taskList.numItems = tasks.length;
    const shop = this.view.getChild('lst_buy');
    shop.itemRenderer = (index: number, card: UiOf<'Activity/offer_card'>) =>
      this.onRenderShopItem(card, activityId, offers[index]);
    shop.numItems = offers.length;
  }

  private onRenderActItem(item: UiOf<'Activity/target_row'>, activityId: number, task: RowState): void {
    const { row, count, goal } = task;
    const progressText = () =>
      TemplateReader.getLanguageById2(PROGRESS_TEXT, ComFunConfig.frameColorCurrAndNeed3(count, goal));
    const title = String(row.title || progressText());
    drawTargetRow(item, activityId, task, title, { go: () => this.toDailyTasks() });
  }

  /** Draws an offer, which costs money (`recharge`) or items (`cost`). */
  private onRenderShopItem(card: UiOf<'Activity/offer_card'>, activityId: number, { id, row, status }: RowState): void {
    const offer = { id, title: String(row.title), rewards: String(row.rewards), status };
    // The same request buys an offer for items, and claims one that was paid for with money.
    const buyOrClaim = () => sendGetReward(activityId, id);
    const sale = {
      product: Number(row.recharge),
      ext: `${activityId}_${id}`,
      cost: String(row.cost ?? ''),
      buy: buyOrClaim,
      activityId,
      taken: Text.SOLD_OUT,
    };
    drawOfferCard(card, offer, sale, buyOrClaim);
  }

  private toDailyTasks(): void {
    const row = FunctionManage.inst.getMixFunctionTm(FunctionManageIdx.TASK_DAILY);
    if (row) ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param, this);
  }
}

/** Sorts rows: claimable ones first, claimed ones last, otherwise in the order of the table. */
function inOrder(states: readonly RowState[]): RowState[] {
  const order = [CLAIMABLE, WAITING, CLAIMED];
  const rank = ({ status }: RowState) => order.indexOf(status);
  return [...states].sort((a, b) => rank(a) - rank(b) || Number(a.row.sort) - Number(b.row.sort) || a.id - b.id);
}
