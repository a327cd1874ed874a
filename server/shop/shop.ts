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

const FIXED_LIST = -1;
/** Number of goods that a shop with refreshes offers at once. */
const GOODS_SHOWN = 8;
const MOST_AT_ONCE = 100;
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

interface Shelf {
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

interface Shops {
  day: number;
  today: Record<string, number>;
  week: Record<string, number>;
  ever: Record<string, number>;
  shelves: Record<string, Shelf>;
}

/** The player's purchases. The counts of the day and of the week are reset here. */
function purchasesOf({ player, now }: Context): Shops {
  const purchases = player.slice<Shops>('shops', () => ({ day: 0, today: {}, week: {}, ever: {}, shelves: {} }));
  const day = gameDay(now);
  if (purchases.day < day) {
    purchases.today = {};
    if (weekOf(purchases.day) !== weekOf(day)) purchases.week = {};
    for (const shelf of Object.values(purchases.shelves)) shelf.paid = 0;
    purchases.day = day;
  }
  return purchases;
}

/** All goods that a shop can sell to a player of this level. */
function goodsOf(player: Player, type: Row<'SHOP_TYPE'>): Row<'SHOP'>[] {
  const kinds = type.data ? splitList(type.data).map((entry) => Number(entry.split(':')[0])) : [type.type];
  return [...table('SHOP').values()].filter(
    (goods) => kinds.includes(goods.type) && goods.sell === 1 && goods.userLv <= attributesOf(player)[LEVEL],
  );
}

/** The `tab` of today's goods and the time of the next change. Null for shops that sell the same goods every day. */
function todaysGoods({ player, now }: Context, type: Row<'SHOP_TYPE'>): { tab: number; cycle: number } | null {
  if (!DAILY_CHANGING.includes(type.type)) return null;
  const tabs = [...new Set(goodsOf(player, type).map((goods) => goods.tab))];
  const day = gameDay(now);
  return { tab: tabs[day % tabs.length] ?? 0, cycle: nextDay(now) };
}

/** Chooses goods at random, without those that the player has bought up to their limit. */
function drawGoods(context: Context, type: Row<'SHOP_TYPE'>): number[] {
  const candidates = goodsOf(context.player, type)
    .filter((goods) => limitOf(goods, countsOf(context, goods, null))?.left !== 0)
    .map(({ id }) => id);
  const drawn: number[] = [];
  while (candidates.length && drawn.length < GOODS_SHOWN)
    drawn.push(...candidates.splice(Math.floor(Math.random() * candidates.length), 1));
  return drawn;
}

function shelfOf(context: Context, type: Row<'SHOP_TYPE'>): Shelf {
  return (purchasesOf(context).shelves[type.type] ??= {
    goods: drawGoods(context, type),
    bought: {},
    freeAt: 0,
    paid: 0,
  });
}

function hasFreeRefresh({ freeAt }: Shelf, now: number): boolean {
  return (
    nextFreeRefresh(
      freeAt,
      midnight(freeAt),
      RESET_HOURS.map((id) => numberSetting(id)),
    ) <= now
  );
}

function countsOf(context: Context, goods: Row<'SHOP'>, shelf: Shelf | null) {
  const { today, week, ever } = purchasesOf(context);
  const { id } = goods;
  const counts = { buyNum: today[id] ?? 0, weekTimes: week[id] ?? 0, historyTimes: ever[id] ?? 0 };
  return shelf && !limitOf(goods, counts) ? { ...counts, buyNum: shelf.bought[id] ?? 0 } : counts;
}

function goodsRecord(context: Context, goods: Row<'SHOP'>, shelf: Shelf | null) {
  const { buyNum: todayTimes, ...counts } = countsOf(context, goods, shelf);
  return {
    shopId: goods.id,
    todayTimes,
    ...counts,
    status: Number(!!shelf && !limitOf(goods, { buyNum: todayTimes, ...counts }) && todayTimes > 0),
  };
}

/** Clients know the goods of fixed lists from their own tables, so only the purchases are sent. */
function shopRecord(context: Context, type: Row<'SHOP_TYPE'>) {
  if (type.refresh === FIXED_LIST) {
    const { ever } = purchasesOf(context);
    return {
      type: type.type,
      ...todaysGoods(context, type),
      PlayerShopItemInfo: goodsOf(context.player, type)
        .filter(({ id }) => ever[id])
        .map((goods) => goodsRecord(context, goods, null)),
    };
  }
  const shelf = shelfOf(context, type);
  return {
    type: type.type,
    freeTimes: Number(hasFreeRefresh(shelf, context.now)),
    costTimes: shelf.paid,
    PlayerShopItemInfo: shelf.goods
      .flatMap((id) => row('SHOP', id) ?? [])
      .map((goods) => goodsRecord(context, goods, shelf)),
  };
}

function openShop({ player }: Context, shopType: number): Row<'SHOP_TYPE'> {
  const type = row('SHOP_TYPE', shopType);
  const gate = SHOP_GATES[shopType];
  need(type && (gate === undefined || isOpen(player, gate)), Text.NOT_OPEN);
  return type;
}

on('ProtoShop_ShopGetShopInfoReq', ({ shopType }, context) => ({
  shopGetShopInfo: [...new Set(shopType)]
    .flatMap((type) => row('SHOP_TYPE', type) ?? [])
    .map((type) => shopRecord(context, type)),
}));

on('ProtoShop_ShopRefreshShopReq', ({ shopType }, context) => {
  const type = openShop(context, shopType);
  need(type.refresh !== FIXED_LIST);
  const shelf = shelfOf(context, type);
  if (hasFreeRefresh(shelf, context.now)) {
    shelf.freeAt = context.now;
  } else {
    const most = numberSetting(Setting.MOST_REFRESHES);
    need(most === -1 || shelf.paid < most, Text.NO_REFRESHES_LEFT);
    const { costItemID, costItemValue } = refreshPrice(type.cost, shelf.paid);
    pay(context, `${ITEM}:${costItemID}:${costItemValue}`);
    shelf.paid++;
  }
  shelf.goods = drawGoods(context, type);
  shelf.bought = {};
  return { shopGetShopInfo: shopRecord(context, type) };
});

/**
 * Price with a discount, for which the player gives one pay card (a discount item) per piece. Refuses if this shop does
 * not accept pay cards now.
 */
function priceWithCards(context: Context, shopType: number, goods: Row<'SHOP'>, count: number): string {
  const factor = cardFactor(setting(Setting.SHOPS_FOR_CARDS), shopType);
  const isOffered = ({ define }: Run) => define.panelid === PanelManageIdx.ACTIVITY_PAY_CARD;
  need(
    factor !== 1 && runningActivities(context).some((run) => isOffered(run) && isRunning(run, context.now)),
    Text.IS_OVER,
  );
  return [priceOf(goods, count, factor), `${ITEM}:${GameDataConfig.RESOURCE_ID_PAY_CARD}:${count}`].join(',');
}

on('ProtoShop_ShopBuyShopItemReq', ({ shopType, shopId, buyTimes, flowerCard }, context) => {
  const type = openShop(context, shopType);
  const shelf = type.refresh === FIXED_LIST ? null : shelfOf(context, type);
  const today = todaysGoods(context, type);
  const goods = goodsOf(context.player, type).find(({ id, tab }) => id === shopId && (!today || tab === today.tab));
  need(
    goods &&
      (!shelf || shelf.goods.includes(shopId)) &&
      (!goods.factionLv || goods.factionLv <= (legionOf(context)?.level ?? 0)) &&
      (conditions.get(shopType)?.(context, goods) ?? true) &&
      buyTimes > 0 &&
      buyTimes <= MOST_AT_ONCE,
  );
  const counts = countsOf(context, goods, shelf);
  const isBounded = !!shelf || !!limitOf(goods, counts);
  need(!isBounded || buyTimes <= purchasesLeft(goods, counts, !!shelf), Text.SOLD_OUT);
  pay(context, flowerCard ? priceWithCards(context, shopType, goods, buyTimes) : priceOf(goods, buyTimes));
  const purchases = purchasesOf(context);
  for (const sums of [purchases.today, purchases.week, purchases.ever, ...(shelf ? [shelf.bought] : [])])
    sums[shopId] = (sums[shopId] ?? 0) + buyTimes;
  give(context, multiplyRewards(goods.item, buyTimes));
  return { playerShopItemInfo: goodsRecord(context, goods, shelf), nowBuyTimes: buyTimes };
});
