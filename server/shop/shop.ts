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
/** So many of its goods a shop that is refreshed offers at once. */
const DRAWN = 8;
const MOST_AT_ONCE = 100;
/** These sell other rows of their list every day, by the column "tab". */
const ROTATING: readonly number[] = [GameDataConfig.SHOP_TYPE_CROSS, GameDataConfig.SHOP_TYPE_TREASURE];
/** Game days count from a Thursday, weeks begin on Monday. */
const weekOf = (day: number) => Math.floor((day + 3) / 7);

type Condition = (context: Context, ware: Row<'SHOP'>) => boolean;
const conditions = new Map<number, Condition>();

/** Sells the wares of a shop only to those who have come far enough for them. */
export function restrictShop(shopType: number, condition: Condition): void {
  conditions.set(shopType, condition);
}

interface Shelf {
  goods: number[];
  /** Bought since the goods were drawn, of those without a limit of their own. */
  bought: Record<string, number>;
  /** When the last free refresh was taken. */
  freeAt: number;
  /** Paid refreshes of the day. */
  paid: number;
}

interface Shops {
  day: number;
  today: Record<string, number>;
  week: Record<string, number>;
  ever: Record<string, number>;
  shelves: Record<string, Shelf>;
}

/** What the player has bought; days and weeks begin anew by themselves. */
function shops({ player, now }: Context): Shops {
  const own = player.slice<Shops>('shops', () => ({ day: 0, today: {}, week: {}, ever: {}, shelves: {} }));
  const day = gameDay(now);
  if (own.day < day) {
    own.today = {};
    if (weekOf(own.day) !== weekOf(day)) own.week = {};
    for (const shelf of Object.values(own.shelves)) shelf.paid = 0;
    own.day = day;
  }
  return own;
}

/** All that a shop can ever sell to this player. */
function stock(player: Player, type: Row<'SHOP_TYPE'>): Row<'SHOP'>[] {
  const kinds = type.data ? splitList(type.data).map((entry) => Number(entry.split(':')[0])) : [type.type];
  return [...table('SHOP').values()].filter(
    (goods) => kinds.includes(goods.type) && goods.sell === 1 && goods.userLv <= attributesOf(player)[LEVEL],
  );
}

/** What a rotating shop sells today, and until when. */
function rotation({ player, now }: Context, type: Row<'SHOP_TYPE'>): { tab: number; cycle: number } | null {
  if (!ROTATING.includes(type.type)) return null;
  const tabs = [...new Set(stock(player, type).map((goods) => goods.tab))];
  const day = gameDay(now);
  return { tab: tabs[day % tabs.length] ?? 0, cycle: nextDay(now) };
}

/** Eight of those that the player may still buy. */
function draw(context: Context, type: Row<'SHOP_TYPE'>): number[] {
  const rest = stock(context.player, type)
    .filter((goods) => limitOf(goods, countsOf(context, goods, null))?.left !== 0)
    .map(({ id }) => id);
  const drawn: number[] = [];
  while (rest.length && drawn.length < DRAWN) drawn.push(...rest.splice(Math.floor(Math.random() * rest.length), 1));
  return drawn;
}

function shelfOf(context: Context, type: Row<'SHOP_TYPE'>): Shelf {
  return (shops(context).shelves[type.type] ??= { goods: draw(context, type), bought: {}, freeAt: 0, paid: 0 });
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
  const { today, week, ever } = shops(context);
  const { id } = goods;
  const counts = { buyNum: today[id] ?? 0, weekTimes: week[id] ?? 0, historyTimes: ever[id] ?? 0 };
  return shelf && !limitOf(goods, counts) ? { ...counts, buyNum: shelf.bought[id] ?? 0 } : counts;
}

function record(context: Context, goods: Row<'SHOP'>, shelf: Shelf | null) {
  const { buyNum: todayTimes, ...counts } = countsOf(context, goods, shelf);
  return {
    shopId: goods.id,
    todayTimes,
    ...counts,
    status: Number(!!shelf && !limitOf(goods, { buyNum: todayTimes, ...counts }) && todayTimes > 0),
  };
}

/** The client knows fixed lists from its own tables; of those it only learns what was bought. */
function shopRecord(context: Context, type: Row<'SHOP_TYPE'>) {
  if (type.refresh === FIXED_LIST) {
    const { ever } = shops(context);
    return {
      type: type.type,
      ...rotation(context, type),
      PlayerShopItemInfo: stock(context.player, type)
        .filter(({ id }) => ever[id])
        .map((goods) => record(context, goods, null)),
    };
  }
  const shelf = shelfOf(context, type);
  return {
    type: type.type,
    freeTimes: Number(hasFreeRefresh(shelf, context.now)),
    costTimes: shelf.paid,
    PlayerShopItemInfo: shelf.goods
      .flatMap((id) => row('SHOP', id) ?? [])
      .map((goods) => record(context, goods, shelf)),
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
  shelf.goods = draw(context, type);
  shelf.bought = {};
  return { shopGetShopInfo: shopRecord(context, type) };
});

/** The price with a card for each piece, while this shop takes them. */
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
  const today = rotation(context, type);
  const goods = stock(context.player, type).find(({ id, tab }) => id === shopId && (!today || tab === today.tab));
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
  const own = shops(context);
  for (const sums of [own.today, own.week, own.ever, ...(shelf ? [shelf.bought] : [])])
    sums[shopId] = (sums[shopId] ?? 0) + buyTimes;
  give(context, multiplyRewards(goods.item, buyTimes));
  return { playerShopItemInfo: record(context, goods, shelf), nowBuyTimes: buyTimes };
});
