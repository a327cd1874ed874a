import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { costCount } from '../../core/costs';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { slotContent } from '../../ui/widgets/slotContent';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import { firstRows, rowsOf, tablesOf } from '../activityRows';
import { drawDayBoxes, drawOfferCard } from '../offerCard';
import { stateOf } from '../rowStates';
import { isStart } from '../runningActivities';
import { rechargeTitle } from './ActiveDailyGift';

const BOXES_OPEN_TEXT = 105687;
/** Texts of the hint above the reward boxes, before and after the player has made the payment that unlocks them. */
const HINTS = {
  money: { locked: 105691, unlocked: 105692 },
  colourGold: { locked: 105748, unlocked: 105749 },
} as const;
/** Lengths of the progress bar's segments in percent. A reward box is at the end of each segment. */
const SEGMENTS = [16, 38, 38];
/** The server sends payments for this activity in tenths of the currency unit. */
const TENTHS_PER_UNIT = 10;

interface Offer {
  id: number;
  rewards: string;
  oldprice: string;
  price: string;
}

/** Goods at reduced prices, and reward boxes for spending on them. */
export class ActivityTimeShop extends ActivityPage<'Welfare/TimeShop'> {
  protected override readonly background = 'market';
  protected override readonly hero = 1028;

  constructor() {
    super('Welfare/TimeShop');
    this.view
      .getChild('com_boxes')
      .getChild('btn_pay')
      .onClick(this, () => void openPanel(PanelManageIdx.RECHARGE_DLG));
  }

  /** Lists the goods, and draws the reward boxes for the gold that the player has spent on them. */
  refresh(activity: ActivityInfo): void {
    const goods = firstRows<Offer>(activity, activity.worldLv);
    const list = this.view.getChild('lst_shop');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/offer_card'>) =>
      this.ShopRenderer(activity, goods[index], item),
    );
    list.numItems = goods.length;
    // The server sends the amount in tenths of the currency unit.
    const paidAmount = (activity.mapOtherInfo.payNum ?? 0) / TENTHS_PER_UNIT;
    const hasPaid = paidAmount >= ActivityLogic.ACTIVITY_TIMESHOP_NEED_RMB;
    this.drawPayButton(activity, hasPaid);
    this.drawBoxes(activity, hasPaid);
  }

  /** Draws the button for the payment that unlocks the reward boxes. */
  private drawPayButton(activity: ActivityInfo, hasPaid: boolean): void {
    const area = this.view.getChild('com_boxes');
    const button = area.getChild('btn_pay');
    button.enabled = !hasPaid && isStart(activity.activityId);
    button.title = hasPaid ? TemplateReader.getLanguageById(BOXES_OPEN_TEXT) : rechargeTitle(activity);
    const hint = CharData.isColorGoldSwitch() ? HINTS.colourGold : HINTS.money;
    area.getChild('text_tip2').text = TemplateReader.getLanguageById(hasPaid ? hint.unlocked : hint.locked);
  }

  /** Draws the reward boxes for the gold that the player has spent. He can claim them only after a payment. */
  private drawBoxes(activity: ActivityInfo, areUnlocked: boolean): void {
    const [, boxTable] = tablesOf(activity);
    const rows = rowsOf(boxTable, activity.worldLv).slice(0, SEGMENTS.length);
    const boxes = rows.map((row) => stateOf(activity, row));
    const area = this.view.getChild('com_boxes');
    const bar = area.getChild('bar_rewards');
    bar.max = 100;
    bar.value = boxBar(boxes);
    drawDayBoxes(
      area.getChild('lst_rewards'),
      boxes.map(({ row, status, count, goal }) => ({
        title: ComFunConfig.frameColorCurrAndNeed(Math.min(count, goal), goal),
        rewards: String(row.rewards),
        status: areUnlocked ? status : WAITING,
      })),
      (index) => sendGetReward(activity.activityId, boxes[index].id),
    );
  }

  /** Draws a good with its discount. Each good can be bought once. */
  private ShopRenderer({ activityId, mapItem }: ActivityInfo, offer: Offer, item: UiOf<'Activity/offer_card'>): void {
    const { id, rewards, oldprice, price } = offer;
    const [type, itemId] = rewards.split(':').map(Number);
    const priceBefore = costCount(oldprice);
    const percentOff = 100 - Math.round((100 * costCount(price)) / priceBefore);
    const discount = priceBefore ? { before: String(priceBefore), badge: `-${percentOff}%` } : {};
    const status = mapItem.has(id) ? CLAIMED : WAITING;
    const buy = () => sendGetReward(activityId, id);
    drawOfferCard(
      item,
      { id, title: slotContent(type, itemId).name, rewards, status, ...discount },
      { cost: price, buy, activityId, taken: Text.SOLD_OUT },
    );
  }
}

/**
 * Value of the progress bar. Each reward box is at the end of a segment. The segments of reached boxes are full, the
 * next one is filled in proportion: with 150 points, and boxes at 100 and 200, half of the second segment.
 */
function boxBar(boxes: readonly { count: number; goal: number }[]): number {
  let filled = 0;
  let previousGoal = 0;
  for (const [index, { count, goal }] of boxes.entries()) {
    // The server has not sent the state of this box yet.
    if (!goal) return filled;
    const isReached = count >= goal;
    if (!isReached) {
      const pointsInSegment = Math.max(count - previousGoal, 0);
      return filled + (SEGMENTS[index] * pointsInSegment) / (goal - previousGoal);
    }
    filled += SEGMENTS[index] ?? 0;
    previousGoal = goal;
  }
  return filled;
}
