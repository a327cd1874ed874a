import { GameDataConfig } from '../../src/core/GameDataConfig';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { cardFactor, limitOf, priceOf, purchasesLeft, refreshPrice, SHOP_GATES } from '../../src/shop/shopRules';
import { isRunning, type Run, runningActivities } from '../activities/schedule';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { legionOf } from '../legion/legions';
import { need } from '../core/Refusal';
import { give, ITEM, pay, multiplyRewards } from '../player/rewards';
import { type Row, numberSetting, row, setting } from '../core/tables';
import { type Shelf, purchasesOf, countsOf, goodsRecord } from './shopPurchases';
import { goodsOf, todaysGoods, drawGoods, shelfOf, hasFreeRefresh } from './shopGoods';

// Requests of players in the shops. Some shops sell all their goods, from a fixed list. The others offer a few of them
// (a shelf), which the player can refresh, free of charge or for a price.
//
// `shopGoods` says which goods a player finds, and `shopPurchases` counts what he buys. Where a function takes a
// `shelf`, null means a shop with a fixed list.

/** Value of the column `refresh` of shops that sell all their goods. The others offer some, which can be refreshed. */
const FIXED_LIST = -1;

type Condition = (context: Context, ware: Row<'SHOP'>) => boolean;

const conditions = new Map<number, Condition>();

/** Adds a condition that a player must meet to buy goods of this shop, such as a place in the arena. */
export function restrictShop(shopType: number, condition: Condition): void {
  conditions.set(shopType, condition);
}

// Buying

const MOST_AT_ONCE = 100;

/** Sells some pieces of the same goods. `flowerCard` is set if the player pays with discount cards. */
on('ProtoShop_ShopBuyShopItemReq', ({ shopType, shopId, buyTimes, flowerCard }, context) => {
  const shop = needShop(context, shopType);
  const shelf = shop.refresh === FIXED_LIST ? null : shelfOf(context, shop);
  const goods = needGoods(context, shop, shelf, shopId);
  need(buyTimes > 0 && buyTimes <= MOST_AT_ONCE);

  const counts = countsOf(context, goods, shelf);
  // Goods on a shelf always have a limit: without one in the table, they can be bought once until the next refresh.
  const hasLimit = !!shelf || !!limitOf(goods, counts);
  need(!hasLimit || buyTimes <= purchasesLeft(goods, counts, !!shelf), Text.SOLD_OUT);
  pay(context, flowerCard ? priceWithCards(context, shopType, goods, buyTimes) : priceOf(goods, buyTimes));

  const { today, week, ever } = purchasesOf(context);
  const purchases = shelf ? [today, week, ever, shelf.bought] : [today, week, ever];
  for (const counter of purchases) counter[shopId] = (counter[shopId] ?? 0) + buyTimes;
  give(context, multiplyRewards(goods.item, buyTimes));
  return { playerShopItemInfo: goodsRecord(context, goods, shelf), nowBuyTimes: buyTimes };
});

/** The shop of this type. Refuses if the player has not unlocked it yet. */
function needShop({ player }: Context, shopType: number): Row<'SHOP_TYPE'> {
  const shop = row('SHOP_TYPE', shopType);
  const neededFunction = SHOP_GATES[shopType];
  const isUnlocked = neededFunction === undefined || isOpen(player, neededFunction);
  need(shop && isUnlocked, Text.NOT_OPEN);
  return shop;
}

/**
 * The goods with this id. Refuses if the shop does not offer them now, or not to this player. `shelf` has the goods
 * that a shop with refreshes offers until the next one.
 */
function needGoods(context: Context, shop: Row<'SHOP_TYPE'>, shelf: Shelf | null, goodsId: number): Row<'SHOP'> {
  const todaysOffer = todaysGoods(context, shop);
  const goods = goodsOf(context.player, shop).find(({ id }) => id === goodsId);
  need(goods);
  const isOnShelf = !shelf || shelf.goods.includes(goodsId);
  const isOfferedToday = !todaysOffer || goods.tab === todaysOffer.tab;
  need(isOnShelf && isOfferedToday);
  const { factionLv: neededLegionLevel } = goods;
  need(!neededLegionLevel || neededLegionLevel <= (legionOf(context)?.level ?? 0));
  // Some shops have a condition of their own, such as a place in the arena.
  need(conditions.get(shop.type)?.(context, goods) ?? true);
  return goods;
}

/**
 * Price with a discount, for which the player gives one pay card (a discount item) per piece. Refuses if this shop does
 * not accept pay cards now.
 */
function priceWithCards(context: Context, shopType: number, goods: Row<'SHOP'>, count: number): string {
  const factor = cardFactor(setting(Setting.SHOPS_FOR_CARDS), shopType);
  const hasDiscount = factor !== 1;
  const isPayCardActivity = ({ define }: Run) => define.panelid === PanelManageIdx.ACTIVITY_PAY_CARD;
  const isActivityRunning = () =>
    runningActivities(context).some((run) => isPayCardActivity(run) && isRunning(run, context.now));
  need(hasDiscount && isActivityRunning(), Text.IS_OVER);
  const payCards = `${ITEM}:${GameDataConfig.RESOURCE_ID_PAY_CARD}:${count}`;
  return [priceOf(goods, count, factor), payCards].join(',');
}

// Refreshing the goods of a shop

/** Value of the setting `MOST_REFRESHES` without a limit. */
const UNLIMITED = -1;

/** Replaces the goods of a shop by others. That is free some times a day, and costs a rising price otherwise. */
on('ProtoShop_ShopRefreshShopReq', ({ shopType }, context) => {
  const shop = needShop(context, shopType);
  need(shop.refresh !== FIXED_LIST);
  const shelf = shelfOf(context, shop);
  if (hasFreeRefresh(shelf, context.now)) {
    // In spite of its name, the time of the last free refresh.
    shelf.freeAt = context.now;
  } else {
    const limit = numberSetting(Setting.MOST_REFRESHES);
    need(limit === UNLIMITED || shelf.paid < limit, Text.NO_REFRESHES_LEFT);
    const { costItemID, costItemValue } = refreshPrice(shop.cost, shelf.paid);
    pay(context, `${ITEM}:${costItemID}:${costItemValue}`);
    shelf.paid++;
  }
  shelf.goods = drawGoods(context, shop);
  shelf.bought = {};
  return { shopGetShopInfo: shopRecord(context, shop) };
});

// Shops for clients

on('ProtoShop_ShopGetShopInfoReq', ({ shopType }, context) => ({
  shopGetShopInfo: [...new Set(shopType)]
    .flatMap((type) => row('SHOP_TYPE', type) ?? [])
    .map((shop) => shopRecord(context, shop)),
}));

/** A shop as the client shows it. */
const shopRecord = (context: Context, shop: Row<'SHOP_TYPE'>) =>
  shop.refresh === FIXED_LIST ? fixedListRecord(context, shop) : shelfRecord(context, shop);

/**
 * The player's purchases in a shop with a fixed list of goods, which clients know from their own tables. Some of these
 * shops sell only a part of the list each day.
 */
function fixedListRecord(context: Context, shop: Row<'SHOP_TYPE'>) {
  const { ever: purchases } = purchasesOf(context);
  const boughtGoods = goodsOf(context.player, shop).filter(({ id }) => purchases[id]);
  return {
    type: shop.type,
    ...todaysGoods(context, shop),
    PlayerShopItemInfo: boughtGoods.map((goods) => goodsRecord(context, goods, null)),
  };
}

/** The goods that a shop offers until the next refresh, and whether the player can refresh them. */
function shelfRecord(context: Context, shop: Row<'SHOP_TYPE'>) {
  const shelf = shelfOf(context, shop);
  const offeredGoods = shelf.goods.flatMap((id) => row('SHOP', id) ?? []);
  return {
    type: shop.type,
    freeTimes: Number(hasFreeRefresh(shelf, context.now)),
    costTimes: shelf.paid,
    PlayerShopItemInfo: offeredGoods.map((goods) => goodsRecord(context, goods, shelf)),
  };
}
