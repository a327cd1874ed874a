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

const BOXES_OPEN_TEXT = 105687;
/**
 * Text ids of the hint before and after the player has made the payment that opens the reward boxes: first for prices
 * in money, then for prices in colour gold.
 */
const HINTS = [
  [105691, 105692],
  [105748, 105749],
] as const;
/** Lengths of the progress bar's segments in percent. A reward box is at the end of each segment. */
const SEGMENTS = [16, 38, 38];

interface Offer {
  id: number;
  rewards: string;
  oldprice: string;
  price: string;
}

/** Value of the progress bar. Each reward box is at the end of a segment. */
function boxBar(boxes: readonly { count: number; goal: number }[]): number {
  let bar = 0;
  let start = 0;
  for (const [at, { count, goal }] of boxes.entries()) {
    if (!goal) return bar;
    if (count < goal) return bar + (SEGMENTS[at] * Math.max(count - start, 0)) / (goal - start);
    bar += SEGMENTS[at] ?? 0;
    start = goal;
  }
  return bar;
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

  refresh(activity: ActivityInfo): void {
    const shop = firstRows<Offer>(activity, activity.worldLv);
    const boxTable = rowsOf(tablesOf(activity)[1], activity.worldLv);
    const list = this.view.getChild('lst_shop');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/offer_card'>) =>
      this.ShopRenderer(activity, shop[index], item),
    );
    list.numItems = shop.length;

    const hasPaid = (activity.mapOtherInfo.payNum ?? 0) / 10 >= ActivityLogic.ACTIVITY_TIMESHOP_NEED_RMB;
    const part = this.view.getChild('com_boxes');
    const button = part.getChild('btn_pay');
    button.enabled = !hasPaid && isStart(activity.activityId);
    const inColourGold = CharData.isColorGoldSwitch();
    button.title =
      (!hasPaid && inColourGold && activity.temActivityDefine.jump_name2) ||
      TemplateReader.getLanguageById(hasPaid ? BOXES_OPEN_TEXT : Text.RECHARGE);
    const hints = HINTS[inColourGold ? 1 : 0];
    part.getChild('text_tip2').text = TemplateReader.getLanguageById(hints[hasPaid ? 1 : 0]);
    const boxes = boxTable.slice(0, SEGMENTS.length).map((row) => stateOf(activity, row));
    const bar = part.getChild('bar_rewards');
    bar.max = 100;
    bar.value = boxBar(boxes);
    drawDayBoxes(
      part.getChild('lst_rewards'),
      boxes.map(({ row, status, count, goal }) => ({
        title: ComFunConfig.frameColorCurrAndNeed(Math.min(count, goal), goal),
        rewards: String(row.rewards),
        status: hasPaid ? status : WAITING,
      })),
      (index) => ActivityLogic.sendGetReward(activity.activityId, boxes[index].id),
    );
  }

  private ShopRenderer({ activityId, mapItem }: ActivityInfo, row: Offer, item: UiOf<'Activity/offer_card'>): void {
    const { id, rewards, oldprice, price } = row;
    const [type, thing] = rewards.split(':').map(Number);
    const before = costCount(oldprice);
    const badge = before ? `-${100 - Math.round((100 * costCount(price)) / before)}%` : '';
    const status = mapItem.has(id) ? CLAIMED : WAITING;
    const buy = () => ActivityLogic.sendGetReward(activityId, id);
    drawOfferCard(
      item,
      { id, title: slotContent(type, thing).name, rewards, badge, status },
      { cost: price, buy, activityId, taken: Text.SOLD_OUT },
    );
  }
}
