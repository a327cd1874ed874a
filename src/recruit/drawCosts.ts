import { GameDataConfig } from '../core/GameDataConfig';
import { numberSetting } from '../core/numberSetting';
import { ResConfig } from '../core/ResConfig';
import type { SettingId } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { VipData } from '../shop/VipData';
import { BuyType } from './BuyType';
import {
  DRAW_COSTS,
  FIRST_PRICE,
  FREE_COMMON,
  ITEM_PRICES,
  missingPrice,
  POOL_KINDS,
  type PriceTerms,
} from './poolRules';
import { eventOf, isOpen, isWithinCap } from './openPools';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

// What a draw costs: nothing (`isFree`), items (`getNeedItemValue`), or gold for the items that the player lacks
// (`getExchangeItemNeedValue`). `openPools` says whether he can draw at all.

/** Id of the VIP benefit that sets the price of ten senior draws, in percent. */
const TEN_DRAW_RATE = 3;
const FULL_RATE = 100;
/** How many of the items that a draw costs the player has. */
export function getHaveItemValue(tab: PubTab, _buyType: number = BuyType.ONE): number {
  return CharData.getResValue(getNeedItemID(tab));
}

/** Id of the item that a draw costs. */
export function getNeedItemID(tab: PubTab, buyType: number = BuyType.ONE): number {
  return drawPrice(tab, buyType).item;
}

/** Number of items that a draw costs. Without `buyType`, the number for ten draws. */
export function getNeedItemValue(tab: PubTab, buyType: number = BuyType.TEN): number {
  return drawPrice(tab, buyType).amount;
}

/** Reads a setting with the price "type:item:amount". */
function priceIn(setting: SettingId): { item: number; amount: number } {
  const [, item = 0, amount = 0] = TemplateReader.getGameConfig(setting).split(':').map(Number);
  return { item, amount };
}

function drawPrice(tab: PubTab, buyType: number): { item: number; amount: number } {
  const [priceOfOne, priceOfTen] = DRAW_COSTS[tab];
  return priceIn(buyType === BuyType.ONE ? priceOfOne : priceOfTen);
}

/** Whether the next draw is free. Draws of ten never are. */
export function isFree(tab: PubTab, buyType: number = BuyType.ONE): boolean {
  const data = PubData.current;
  if (buyType !== BuyType.ONE || !data.hasArrived) return false;
  const isWaitOver = !getFreeTime(tab);
  switch (tab) {
    case PubTab.Senior:
      return isWaitOver;
    case PubTab.Normal:
      return isWaitOver && data.m_nJiuUsedFreeValue < numberSetting(FREE_COMMON);
    case PubTab.CROSS_SERVER: {
      const isTimeKnown = nextFreeDrawAt(tab) > 0;
      return isWaitOver && isTimeKnown;
    }
    default:
      return false;
  }
}

/** Seconds until the next free draw. */
export function getFreeTime(tab: PubTab, buyType: number = BuyType.ONE): number {
  if (buyType !== BuyType.ONE) return 0;
  return Math.max(nextFreeDrawAt(tab) - CharData.getCurServerTime(), 0);
}

/** Server time of the next free draw; 0 until the server has sent it. */
function nextFreeDrawAt(tab: PubTab): number {
  if (tab === PubTab.Normal) return PubData.current.jiuRecruitTime;
  if (tab === PubTab.CROSS_SERVER) return eventOf(tab)?.mapOtherInfo.free ?? 0;
  return PubData.current.getRecruitFreeTime(tab);
}

export function hasEnoughItems(tab: PubTab, buyType: number): boolean {
  return getHaveItemValue(tab) >= getNeedItemValue(tab, buyType);
}

export function getExchangeItemID(tab: PubTab, _buyType: number = BuyType.ONE): number {
  return ITEM_PRICES[tab] ? GameDataConfig.RESOURCE_ID_GOLD : 0;
}

/**
 * Gold price of the items that the player lacks for one draw or for ten. Pass 0 as `ownedItems` for the price of all
 * needed items. `hasFirstDiscount` includes the discount for the first item of the day in the senior pool.
 */
export function getExchangeItemNeedValue(
  tab: PubTab,
  buyType: number = BuyType.ONE,
  hasFirstDiscount = true,
  ownedItems = getHaveItemValue(tab),
): number {
  const priceSetting = ITEM_PRICES[tab];
  const canBuyItems = !!priceSetting;
  if (!canBuyItems) return 0;
  const neededItems = getNeedItemValue(tab, buyType);
  if (ownedItems >= neededItems) return 0;
  const usualTerms = { need: neededItems, held: ownedItems, price: priceIn(priceSetting).amount };
  if (tab !== PubTab.Senior) return missingPrice(usualTerms);
  return missingPrice({ ...usualTerms, ...seniorDiscounts(buyType, ownedItems, hasFirstDiscount) });
}

/** Senior draws have two discounts: one for the first item each day, and one for ten draws by VIP level. */
function seniorDiscounts(buyType: number, ownedItems: number, hasFirstDiscount: boolean): Partial<PriceTerms> {
  const firstPrice = priceIn(FIRST_PRICE).amount;
  const firsts = hasFirstDiscount ? Math.max(1 - PubData.current.m_goldDayOneValue, 0) : 0;
  if (buyType !== BuyType.ONE) return { firstPrice, firsts, rate: VipData.getVipAnyTimes(TEN_DRAW_RATE) || FULL_RATE };
  // The price of a single draw is always that of one item, even if the player has such items.
  return { need: 1, held: 0, firstPrice, firsts: ownedItems ? 0 : firsts };
}

// Red dots and labels

/**
 * Whether the button for a draw has a red dot, because the draw is free or the player has enough items. Without `tab`:
 * whether a button of any pool has one.
 */
export function isShowRedDot(tab?: PubTab, buyType: number = BuyType.ONE): boolean {
  if (tab === undefined) return (Object.keys(POOL_KINDS).map(Number) as PubTab[]).some(isPoolRed);
  const canPay = isFree(tab, buyType) || hasEnoughItems(tab, buyType);
  return isOpen(tab) && canPay && (tab !== PubTab.CROSS_SERVER || isWithinCap(buyType));
}

/** Whether one of the two buttons of a pool has a red dot. */
export function isPoolRed(tab: PubTab): boolean {
  return isShowRedDot(tab, BuyType.ONE) || isShowRedDot(tab, BuyType.TEN);
}

/** Shows the price of a draw. The colour changes if the player has too few items. */
export function showDrawCost(
  label: UiOf<'Pub/draw_cost'> | UiOf<'Common/ObtainItem_Dialog.com_cost'>,
  tab: PubTab,
  buyType: number,
): void {
  label.getChild('icon').url = ResConfig.getUItemIconUrl(getNeedItemID(tab, buyType));
  label.getChild('title').text = `x${getNeedItemValue(tab, buyType)}`;
  const isTooExpensive = !hasEnoughItems(tab, buyType);
  label.setPage('c_color', isTooExpensive);
}
