import { sendShopBuyShopItemReq, type Flight, type Purchase } from './recharge/purchases';
import { costCount } from '../core/costs';
import { GameDataConfig } from '../core/GameDataConfig';
import { guideDone } from '../core/guide';
import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiObject } from '../engine/ui/UiObject';
import { CharData } from '../player/CharData';
import { rewardTarget } from '../ui/widgets/flyRewards';
import { costItem, costOf, type ShopItemData, type ShopRow, soldGoods } from './ShopItemData';
import { MessageBoxKind } from '../core/MessageBoxKind';

export interface Sale {
  item: ShopItemData;
  shopType: number;
  /** Picture of the goods, from which they fly to the bag. */
  from: UiObject;
  /** Discount cards: the factor that they apply to the price, and how many the player has. */
  cards?: { factor: number; held: number } | null;
}

/** Buys a row of a shop. If the player may buy several pieces, asks how many first. */
export function buyGoods({ item, shopType, from, cards: discountCards = null }: Sale): void {
  const { temShop, temShopShop, shopId, historyTimes, weekTimes, buyNum } = item;
  const discount = discountCards?.factor ?? 1;
  const price = costOf(temShop, 1, discount);
  if (!canAfford(temShop, price)) return;
  const usesCards = discountCards ? 1 : 0;
  // After the purchase, the goods fly to the bag.
  const flight = flightFrom(from);
  const mayBuySeveral = item.getCurTimes() > 1;
  if (!mayBuySeveral) {
    confirmPurchase(temShop, price, { shopType, shopId, buyTimes: 1, flowerCard: usesCards }, flight);
    return;
  }
  // For the tutorial, opening this window is a step of its own.
  guideDone();
  const goods = { shopId, shopType, historyTimes, weekTimes, buyNum, temShop, temShopShop };
  // Each piece needs a discount card of its own.
  const mostPieces = discountCards?.held;
  openPanel(PanelManageIdx.SHOP_BUY_WND, { ...goods, isPayCard: usesCards, discount, maxNum: mostPieces, flight });
}

/** Whether the player can pay the price. If not, shows where to get the missing item. */
export function canAfford(row: ShopRow, price: number): boolean {
  const [type, itemID] = row.cost.split(':').map(Number);
  if (type !== GameDataConfig.COST_TYPE_ITEM) return false;
  if (CharData.getResValue(itemID) >= price) return true;
  openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum: price });
  return false;
}

/** Sends a purchase. If the price is in gold, first asks the player to confirm, until he turns the question off. */
export function confirmPurchase(row: ShopRow, total: number, purchase: Purchase, flight: Flight | null): void {
  const buy = () => sendShopBuyShopItemReq(purchase, flight);
  const costsGold = costItem(row) === GameDataConfig.RESOURCE_ID_GOLD;
  if (!costsGold) {
    buy();
    return;
  }
  const { name } = soldGoods(row);
  const pieces = costCount(row.item) * purchase.buyTimes;
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID: MessageBoxID.SHOP_USE_GOLD,
    price: total,
    okHandler: Callback.of(null, buy),
    content: TemplateReader.getLanguageById2(Text.SPEND_GOLD_ON, total, pieces, name),
  });
}

function flightFrom(slot: UiObject): Flight {
  const { x, y } = slot.localToStage(slot.width / 2, slot.height / 2);
  return { targetCom: rewardTarget(), dropComX: x, dropComY: y };
}
