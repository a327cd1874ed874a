import { midnight } from '../../src/core/day';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { splitList } from '../../src/core/splitList';
import { RESET_HOURS, nextFreeRefresh } from '../../src/shop/shopRules';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { gameDay, nextDay } from '../core/daily';
import type { Player } from '../core/Player';
import { type Row, numberSetting, table } from '../core/tables';
import { type Shelf, purchasesOf, isLimitReached } from './shopPurchases';

// The goods that a shop offers to a player now. Shops with a fixed list sell all their goods, or each day another part
// of them. The others offer a few goods, drawn at random, until the player refreshes them.

/** Number of goods that a shop with refreshes offers at once. */
const GOODS_SHOWN = 8;

/** Shops whose goods change every day. Each day they sell the goods with the next value in column `tab`. */
const DAILY_CHANGING: readonly number[] = [GameDataConfig.SHOP_TYPE_CROSS, GameDataConfig.SHOP_TYPE_TREASURE];

/** All goods that a shop can sell to a player of this level. */
export function goodsOf(player: Player, shop: Row<'SHOP_TYPE'>): Row<'SHOP'>[] {
  // `data` is "type:…,type:…" for a shop that sells goods of several types.
  const goodsTypes = shop.data ? splitList(shop.data).map((entry) => Number(entry.split(':')[0])) : [shop.type];
  const level = attributesOf(player)[LEVEL];
  return [...table('SHOP').values()].filter(
    ({ type, sell: isOnSale, userLv: neededLevel }) =>
      goodsTypes.includes(type) && isOnSale === 1 && neededLevel <= level,
  );
}

/** The `tab` of today's goods and the time of the next change. Null for shops that sell the same goods every day. */
export function todaysGoods({ player, now }: Context, shop: Row<'SHOP_TYPE'>): { tab: number; cycle: number } | null {
  if (!DAILY_CHANGING.includes(shop.type)) return null;
  const tabs = [...new Set(goodsOf(player, shop).map((goods) => goods.tab))];
  const today = gameDay(now);
  return { tab: tabs[today % tabs.length] ?? 0, cycle: nextDay(now) };
}

/** Chooses the goods that a shop offers until the next refresh, at random. Goods at their limit are left out. */
export function drawGoods(context: Context, shop: Row<'SHOP_TYPE'>): number[] {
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
export function shelfOf(context: Context, shop: Row<'SHOP_TYPE'>): Shelf {
  return (purchasesOf(context).shelves[shop.type] ??= {
    goods: drawGoods(context, shop),
    bought: {},
    freeAt: 0,
    paid: 0,
  });
}

export function hasFreeRefresh({ freeAt: lastFreeRefresh }: Shelf, now: number): boolean {
  const hours = RESET_HOURS.map((id) => numberSetting(id));
  return nextFreeRefresh(lastFreeRefresh, midnight(lastFreeRefresh), hours) <= now;
}
