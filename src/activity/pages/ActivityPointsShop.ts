import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { slotContent } from '../../ui/widgets/slotContent';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { rowById } from '../activityRows';
import { isStart } from '../runningActivities';
import { isReminded, setReminder } from '../shopReminders';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const POINTS_TEXT = 108474;
const LEFT_TEXT = 108471;
const ASK_RECHARGE_TEXT: TextId = 1019002;
type Item = UiOf<'Activity/PayExchange.lst_exchange_item'>;

/** Pages of the controller `c_state` of a good. */
enum Good {
  IN_STOCK,
  SOLD_OUT,
}

/** Goods that cost points of the activity. */
export class ActivityPointsShop extends ActivityPage<'Activity/PayExchange'> {
  protected override readonly background = 'market';
  protected override readonly hero = 1028;

  /** Ids of the goods in the order in which they are shown. */
  private goods: number[] = [];

  constructor() {
    super('Activity/PayExchange');
  }

  override onDisplay(record: ActivityParam): boolean {
    // An empty list is sorted anew.
    this.goods = [];
    return super.onDisplay(record);
  }

  /** Lists the goods. While the page is open, goods keep their places, also when they are sold out. */
  refresh(activity: ActivityInfo): void {
    this.view.getChild('text_dec').text = TemplateReader.getLanguageById2(POINTS_TEXT, pointsOf(activity));
    const goods = (this.goods = keepRows(this.goods, sortedGoods(activity), (id) => id));
    const list = this.view.getChild('lst_exchange');
    list.setRenderer(this, (index: number, item: Item) => this.drawGood(item, activity, goods[index]));
    list.numItems = goods.length;
  }

  /** Draws a good with its price and stock. Operators can replace the table's rewards and prices by their own. */
  private drawGood(item: Item, activity: ActivityInfo, id: number): void {
    const ownOffer = activity.getGMReward(id);
    const row = rowById(activity, id);
    const reward = String(ownOffer?.rewards ?? row?.rewards);
    const price = Number(ownOffer?.price ?? row?.cost);
    const stock = stockOf(activity, id);
    const isInStock = stock > 0;
    const [type, itemId] = reward.split(':').map(Number);
    item.name = `good_${id}`;
    item.setPage('c_state', isInStock ? Good.IN_STOCK : Good.SOLD_OUT);
    ComSlot.setComSlot(item.getChild('com_slot_item'), reward);
    item.getChild('text_name').text = slotContent(type, itemId).name;
    item.getChild('text_dec').text = TemplateReader.getLanguageById2(Text.PLAIN_POINTS, price);
    // Green while the good is in stock, otherwise red.
    const color = isInStock ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    item.getChild('text_num').text = TemplateReader.getLanguageById2(
      LEFT_TEXT,
      ComFunConfig.frameColor(String(stock), color),
    );
    this.drawReminder(item, activity, id);
    this.drawBuyButton(item, activity, id, price);
  }

  /** Draws the switch for reminders: the good causes a red dot when the player can buy it. */
  private drawReminder(item: Item, activity: ActivityInfo, id: number): void {
    const remind = item.getChild('btn_remind');
    remind.selected = isReminded(activity, id);
    remind.offAll(this);
    remind.onClick(this, () => {
      setReminder(activity, id, remind.selected);
      GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId: activity.activityId }]);
    });
  }

  /** Draws the button that buys a good, or offers a recharge if the player has too few points. */
  private drawBuyButton(item: Item, activity: ActivityInfo, id: number, price: number): void {
    const { activityId } = activity;
    const isInStock = stockOf(activity, id) > 0;
    const canPay = pointsOf(activity) >= price;
    const button = item.getChild('btn_cost');
    button.setPage('c_state', isInStock && canPay ? CLAIMABLE : WAITING);
    button.getChild('title').text = TemplateReader.getLanguageById(isInStock ? Text.REDEEM : Text.SOLD_OUT);
    button.enabled = isInStock;
    button.showRedPoint(isReminded(activity, id) && isInStock && canPay);
    button.offAll(this);
    button.onClick(this, () => {
      if (canPay) sendGetReward(activityId, id);
      else if (isStart(activityId)) askRecharge();
      else prompt(Text.EVENT_CLOSED);
    });
  }
}

/** Ids of the goods, sold-out ones last. Otherwise sorted by id, compared as text: 10 comes before 9. */
function sortedGoods(activity: ActivityInfo): number[] {
  const isKnown = (id: number) => !!(activity.getGMReward(id) ?? rowById(activity, id));
  const ids = [...activity.mapItem.keys()].filter(isKnown).map(String).sort().map(Number);
  const isInStock = (id: number) => stockOf(activity, id) > 0;
  return [...ids.filter(isInStock), ...ids.filter((id) => !isInStock(id))];
}

const pointsOf = ({ mapOtherInfo }: ActivityInfo): number => mapOtherInfo.value ?? 0;
const stockOf = ({ mapItem }: ActivityInfo, id: number): number => mapItem.get(id)?.leftNum ?? 0;
/** Asks a player with too few points whether he wants to recharge, which brings points. */
function askRecharge(): void {
  const content = TemplateReader.getLanguageById(ASK_RECHARGE_TEXT);
  const okHandler = Callback.of(null, () => void openPanel(PanelManageIdx.RECHARGE_DLG));
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: MessageBoxKind.QUESTION, content, okHandler });
}
