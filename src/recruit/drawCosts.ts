import { GameDataConfig } from '../core/GameDataConfig';
import type { SettingId } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { VipData } from '../shop/vip/VipData';
import { BuyType } from './BuyType';
import { DRAW_COSTS, FIRST_PRICE, ITEM_PRICES, missingPrice, type PriceTerms } from './poolRules';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

// What a draw costs. Each draw costs items, even if it is free at the moment (`freeDraws`). A player who has too few
// items for heroes can buy the missing ones with gold.

/** Column of the VIP table with the price of ten senior draws, in percent. */
const TEN_DRAW_RATE = 'tenRecruitRate';
const FULL_RATE = 100;

interface Price {
  item: number;
  amount: number;
}

/** Reads a setting with the price "type:item:amount". */
function priceIn(setting: SettingId): Price {
  const [, item = 0, amount = 0] = TemplateReader.getGameConfig(setting).split(':').map(Number);
  return { item, amount };
}

// Price in items

function priceInItems(tab: PubTab, buyType: number): Price {
  const [priceOfOne, priceOfTen] = DRAW_COSTS[tab];
  return priceIn(buyType === BuyType.ONE ? priceOfOne : priceOfTen);
}

/** Id of the item that a draw costs. */
export function getNeedItemID(tab: PubTab, buyType: number = BuyType.ONE): number {
  return priceInItems(tab, buyType).item;
}

/** Number of items that a draw costs. */
export function getNeedItemValue(tab: PubTab, buyType: number = BuyType.TEN): number {
  return priceInItems(tab, buyType).amount;
}

/** Number of items for draws from this pool that the player has. */
function getHaveItemValue(tab: PubTab): number {
  return CharData.getResValue(getNeedItemID(tab));
}

export function hasEnoughItems(tab: PubTab, buyType: number): boolean {
  return getHaveItemValue(tab) >= getNeedItemValue(tab, buyType);
}

// Price of missing items in gold

/** Id of the currency that buys missing items: gold, or 0 if the pool's items are not sold. */
export function getExchangeItemID(tab: PubTab): number {
  return ITEM_PRICES[tab] ? GameDataConfig.RESOURCE_ID_GOLD : 0;
}

/**
 * Gold price of the items that the player lacks for a draw. Pass 0 as `ownedItems` for the price of all items that the
 * draw costs. `withDiscount` includes the lower price of the day's first item.
 */
export function getExchangeItemNeedValue(
  tab: PubTab,
  buyType: number = BuyType.ONE,
  withDiscount = true,
  ownedItems = getHaveItemValue(tab),
): number {
  const priceSetting = ITEM_PRICES[tab];
  const neededItems = getNeedItemValue(tab, buyType);
  if (!priceSetting || ownedItems >= neededItems) return 0;

  const usualTerms: PriceTerms = { need: neededItems, held: ownedItems, price: priceIn(priceSetting).amount };
  if (tab !== PubTab.Senior) return missingPrice(usualTerms);
  const discountedItems = withDiscount ? getSeniorOneDiscountValue(tab, buyType, ownedItems) : 0;
  const seniorTerms = { ...usualTerms, firstPrice: priceIn(FIRST_PRICE).amount, firsts: discountedItems };
  // The price of a single draw is always that of one item, even if the player has some of the items.
  if (buyType === BuyType.ONE) return missingPrice({ ...seniorTerms, need: 1, held: 0 });
  return missingPrice({ ...seniorTerms, rate: VipData.getVipAnyTimes(TEN_DRAW_RATE) || FULL_RATE });
}

/**
 * Number of items that a draw would buy at the lower price of the day's first item: 1 or 0. Only the senior pool has
 * this discount, and a single draw has it only if the player has no items for draws.
 */
export function getSeniorOneDiscountValue(
  tab: PubTab,
  buyType: number = BuyType.ONE,
  ownedItems = getHaveItemValue(tab),
): number {
  if (tab !== PubTab.Senior) return 0;
  const buysNoItem = buyType === BuyType.ONE && ownedItems > 0;
  return buysNoItem ? 0 : Math.max(1 - PubData.current.m_goldDayOneValue, 0);
}
