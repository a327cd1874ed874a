import { midnight } from '../../src/core/day';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { RESET_HOURS } from '../../src/shop/shopRules';
import {
  cardFactor,
  limitOf,
  nextFreeRefresh,
  priceOf,
  purchasesLeft,
  refreshPrice,
  SHOP_GATES,
} from '../../src/shop/shopRules';
import { isRunning, type Run, runningActivities } from '../activities/schedule';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { gameDay, nextDay } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { legionOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, ITEM, pay, multiplyRewards } from '../player/rewards';
import { type Row, numberSetting, row, setting, table } from '../core/tables';

// The shops. Some sell all their goods. The others offer a few (a shelf), which the player can refresh, free of charge
// or for a price. Many goods have a limit for each day or week.

/** Value of the column `refresh` of shops that sell all their goods. The others offer some, which can be refreshed. */
const FIXED_LIST = -1;
/** Number of goods that a shop with refreshes offers at once. */
const GOODS_SHOWN = 8;
const MOST_AT_ONCE = 100;
/** Value of the setting `MOST_REFRESHES` without a limit. */
const UNLIMITED = -1;
/** Shops whose goods change every day. Each day they sell the goods with the next value in column `tab`. */
const DAILY_CHANGING: readonly number[] = [GameDataConfig.SHOP_TYPE_CROSS, GameDataConfig.SHOP_TYPE_TREASURE];
/** Number of a game day's week. Day 0 was a Thursday, and weeks begin on Monday. */
const weekOf = (day: number) => Math.floor((day + 3) / 7);

type Condition = (context: Context, ware: Row<'SHOP'>) => boolean;
const conditions = new Map<number, Condition>();

/** Adds a condition that a player must meet to buy goods of this shop, such as a place in the arena. */
export function restrictShop(shopType: number, condition: Condition): void {
  conditions.set(shopType, condition);
}

/** The goods that a shop with refreshes offers to the player now. */
interface Shelf {
  /** Ids in the table `SHOP`. */
  goods: number[];
  /**
   * Purchases since the last refresh, by goods id. Goods without a limit in the table can be bought only once between
   * two refreshes.
   */
  bought: Record<string, number>;
  /** Time of the last free refresh. */
  freeAt: number;
  /** Number of paid refreshes today. */
  paid: number;
}

/** The player's purchases of today, of this week and in all, by goods id. */
interface Shops {
  day: number;
  today: Record<string, number>;
  week: Record<string, number>;
  ever: Record<string, number>;
  /** Shelves by type of the shop. */
  shelves: Record<string, Shelf>;
}

/** The player's purchases. The counts of the day and of the week are reset here. */
function purchasesOf({ player, now }: Context): Shops {
  const purchases = player.slice<Shops>('shops', () => ({ day: 0, today: {}, week: {}, ever: {}, shelves: {} }));
  const today = gameDay(now);
  if (purchases.day >= today) return purchases;
  const isNewWeek = weekOf(purchases.day) !== weekOf(today);
  purchases.today = {};
  if (isNewWeek) purchases.week = {};
  // The price of a refresh begins again at the lowest one.
  for (const shelf of Object.values(purchases.shelves)) shelf.paid = 0;
  purchases.day = today;
  return purchases;
}

/** All goods that a shop can sell to a player of this level. */
function goodsOf(player: Player, shop: Row<'SHOP_TYPE'>): Row<'SHOP'>[] {
  // `data` is "type:…,type:…" for a shop that sells goods of several types.
  const goodsTypes = shop.data ? splitList(shop.data).map((entry) => Number(entry.split(':')[0])) : [shop.type];
  const level = attributesOf(player)[LEVEL];
  return [...table('SHOP').values()].filter(
    ({ type, sell: isOnSale, userLv: neededLevel }) =>
      goodsTypes.includes(type) && isOnSale === 1 && neededLevel <= level,
  );
}

/** The `tab` of today's goods and the time of the next change. Null for shops that sell the same goods every day. */
function todaysGoods({ player, now }: Context, shop: Row<'SHOP_TYPE'>): { tab: number; cycle: number } | null {
  if (!DAILY_CHANGING.includes(shop.type)) return null;
  const tabs = [...new Set(goodsOf(player, shop).map((goods) => goods.tab))];
  const today = gameDay(now);
  return { tab: tabs[today % tabs.length] ?? 0, cycle: nextDay(now) };
}

/** Whether the player has bought some goods up to their limit in the table. Many goods have no such limit. */
const isLimitReached = (context: Context, goods: Row<'SHOP'>): boolean =>
  limitOf(goods, countsOf(context, goods, null))?.left === 0;

/** Chooses the goods that a shop offers until the next refresh, at random. Goods at their limit are left out. */
function drawGoods(context: Context, shop: Row<'SHOP_TYPE'>): number[] {
  const candidates = goodsOf(context.player, shop)
    .filter((goods) => !isLimitReached(context, goods))
    .map(({ id }) => id);
  const drawn: number[] = [];
  while (candidates.length && drawn.length < GOODS_SHOWN) {
    const randomIndex = Math.floor(Math.random() * candidates.length);
    drawn.push(...candidates.splice(randomIndex, 1));
  }
  return drawn;
}

/** The goods that a shop with refreshes offers to the player now. At his first visit they are drawn. */
function shelfOf(context: Context, shop: Row<'SHOP_TYPE'>): Shelf {
  return (purchasesOf(context).shelves[shop.type] ??= {
    goods: drawGoods(context, shop),
    bought: {},
    freeAt: 0,
    paid: 0,
  });
}

function hasFreeRefresh({ freeAt: lastFreeRefresh }: Shelf, now: number): boolean {
  const hours = RESET_HOURS.map((id) => numberSetting(id));
  return nextFreeRefresh(lastFreeRefresh, midnight(lastFreeRefresh), hours) <= now;
}

/** How often the player has bought some goods. Without a limit, only purchases since the last refresh count. */
function countsOf(context: Context, goods: Row<'SHOP'>, shelf: Shelf | null) {
  const { today, week, ever } = purchasesOf(context);
  const { id } = goods;
  const counts = { buyNum: today[id] ?? 0, weekTimes: week[id] ?? 0, historyTimes: ever[id] ?? 0 };
  const hasLimit = !!limitOf(goods, counts);
  return shelf && !hasLimit ? { ...counts, buyNum: shelf.bought[id] ?? 0 } : counts;
}

/** The player's purchases of some goods, for the client. */
function goodsRecord(context: Context, goods: Row<'SHOP'>, shelf: Shelf | null) {
  const counts = countsOf(context, goods, shelf);
  const { buyNum: todayTimes, weekTimes, historyTimes } = counts;
  const hasLimit = !!limitOf(goods, counts);
  const isSoldOutUntilRefresh = !!shelf && !hasLimit && todayTimes > 0;
  return { shopId: goods.id, todayTimes, weekTimes, historyTimes, status: Number(isSoldOutUntilRefresh) };
}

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

/** The shop of this type. Refuses if the player has not unlocked it yet. */
function needShop({ player }: Context, shopType: number): Row<'SHOP_TYPE'> {
  const shop = row('SHOP_TYPE', shopType);
  const neededFunction = SHOP_GATES[shopType];
  const isUnlocked = neededFunction === undefined || isOpen(player, neededFunction);
  need(shop && isUnlocked, Text.NOT_OPEN);
  return shop;
}

on('ProtoShop_ShopGetShopInfoReq', ({ shopType }, context) => ({
  shopGetShopInfo: [...new Set(shopType)]
    .flatMap((type) => row('SHOP_TYPE', type) ?? [])
    .map((shop) => shopRecord(context, shop)),
}));

/** Replaces the goods of a shop by others. That is free some times a day, and costs a rising price otherwise. */
on('ProtoShop_ShopRefreshShopReq', ({ shopType }, context) => {
  const shop = needShop(context, shopType);
  need(shop.refresh !== FIXED_LIST);
  const shelf = shelfOf(context, shop);
  if (hasFreeRefresh(shelf, context.now)) {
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

/** Sells some pieces of the same goods. `flowerCard` is set if the player pays with discount cards. */
on('ProtoShop_ShopBuyShopItemReq', ({ shopType, shopId, buyTimes, flowerCard }, context) => {
  const shop = needShop(context, shopType);
  const shelf = shop.refresh === FIXED_LIST ? null : shelfOf(context, shop);
  const goods = needGoods(context, shop, shelf, shopId);
  need(buyTimes > 0 && buyTimes <= MOST_AT_ONCE);
  const counts = countsOf(context, goods, shelf);
  const hasLimit = !!shelf || !!limitOf(goods, counts);
  need(!hasLimit || buyTimes <= purchasesLeft(goods, counts, !!shelf), Text.SOLD_OUT);
  pay(context, flowerCard ? priceWithCards(context, shopType, goods, buyTimes) : priceOf(goods, buyTimes));
  const { today, week, ever } = purchasesOf(context);
  const purchases = shelf ? [today, week, ever, shelf.bought] : [today, week, ever];
  for (const counter of purchases) counter[shopId] = (counter[shopId] ?? 0) + buyTimes;
  give(context, multiplyRewards(goods.item, buyTimes));
  return { playerShopItemInfo: goodsRecord(context, goods, shelf), nowBuyTimes: buyTimes };
});
