import { sendGetReward } from '../activity/claims';
import type { ActivityInfo } from '../activity/ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../activity/ActivityItemInfo';
import { drawSaleButton } from '../activity/stateButton';
import { priceOf } from '../activity/productPrices';
import { GameDataConfig } from '../core/GameDataConfig';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { showPrice } from '../ui/widgets/costLine';
import { slotContent } from '../ui/widgets/slotContent';

// Goods of the shop that is open in the days before a season (contest of four servers).

type Goods = RowOf<typeof TemplateReader.CROSSSERVICESHOP>;
type Activity = ActivityInfo | null;

const BOUGHT_TEXT = 110059;
const SOLD_OUT_TEXT = 108476;
const NO_DAILY_REFRESH = -1;

/**
 * Draws goods of the shop with their discount, their price and how many of them the player has bought. `activity`: the
 * activity of the days before the season, which contains these numbers.
 */
export function drawGoods(goods: Goods, card: UiOf<'Rise/cross_goods'>, activity: Activity): void {
  const { id, title, ratio: discountText, limit, refresh } = goods;
  const leftToBuy = activity?.mapItem.get(id)?.leftNum ?? 0;
  const boughtText = refresh === NO_DAILY_REFRESH ? BOUGHT_TEXT : Text.TODAY_OF;
  card.name = `goods_${id}`;
  card.getChild('title').text = title;
  card.getChild('com_badge').visible = !!discountText;
  card.getChild('com_badge').getChild('text_discounticon').text = discountText;
  card.getChild('text_paytime').text = TemplateReader.getLanguageById2(boughtText, limit - leftToBuy, limit);
  showOldPrice(goods, card);
  showContent(goods, card);
  drawBuyButton(goods, card.getChild('btn_buy'), activity);
}

/** Draws the button that buys goods. Goods for money are claimed with the same button after the payment. */
function drawBuyButton(goods: Goods, button: Parameters<typeof drawSaleButton>[0], activity: Activity): void {
  const { id, rechargeid: product, pirce: cost } = goods;
  const isForMoney = product > 0;
  // The same request claims paid goods and buys goods for items.
  const claim = () => activity && sendGetReward(activity.activityId, id);
  const sale = isForMoney ? { product, ext: `${activity?.activityId}_${id}` } : { cost, buy: claim };
  drawSaleButton(button, saleStatus(goods, activity), { ...sale, taken: SOLD_OUT_TEXT }, claim);
}

/** Goods that the player has paid for can be claimed. All others can be bought until they are sold out. */
function saleStatus({ id, rechargeid }: Goods, activity: Activity): number {
  const record = activity?.mapItem.get(id);
  const isForMoney = rechargeid > 0;
  if (isForMoney && record?.status === CLAIMABLE) return CLAIMABLE;
  const canBuy = (record?.leftNum ?? 0) > 0;
  return canBuy ? WAITING : CLAIMED;
}

/** Shows the price without the discount, in the currency in which the goods are sold: items, colour gold or money. */
function showOldPrice({ rechargeid, discount: oldPrice }: Goods, card: UiOf<'Rise/cross_goods'>): void {
  const isForMoney = rechargeid > 0;
  const isForColourGold = isForMoney && CharData.isColorGoldSwitch();
  const hasIcon = !isForMoney || isForColourGold;
  card.setPage('c_style', hasIcon);
  if (!hasIcon) {
    // Replaces the number in today's price, so that the currency sign stays in its place.
    card.getChild('text_oldpirce').text = priceOf(rechargeid).replace(/[\d.]+/, oldPrice);
    return;
  }
  const priceWithIcon = card.getChild('lbl_oldpirce');
  if (isForColourGold) {
    priceWithIcon.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_COLOR_GOLD);
    priceWithIcon.text = String(CharData.getRMBExchangeColorGold(Number(oldPrice)));
  } else showPrice(priceWithIcon, oldPrice);
}

/** Lists the items that the goods contain. Items for members of a legion are left out for all other players. */
function showContent({ rewards }: Goods, card: UiOf<'Rise/cross_goods'>): void {
  const entries = splitList(LegionLogic.screenRewardByLegion(rewards));
  const list = card.getChild('lst_rewards');
  list.itemRenderer = (index: number, item: UiOf<'Rise/cross_goods.lst_rewards_item'>) => {
    const [type, id] = entries[index].split(':').map(Number);
    ComSlot.setComSlot(item.getChild('com_slot_item'), entries[index]);
    item.getChild('title').text = slotContent(type, id).name;
  };
  list.numItems = entries.length;
}
