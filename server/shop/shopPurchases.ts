import { limitOf } from '../../src/shop/shopRules';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { type Row } from '../core/tables';

// How often a player has bought what. Many goods have a limit for each day, for each week or for ever. Shops with
// refreshes offer a few goods at a time (a shelf): what is bought there counts until the next refresh.

/** Number of a game day's week. Day 0 was a Thursday, and weeks begin on Monday. */
const weekOf = (day: number) => Math.floor((day + 3) / 7);

/** The goods that a shop with refreshes offers to the player now. */
export interface Shelf {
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
export function purchasesOf({ player, now }: Context): Shops {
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

/** Whether the player has bought some goods up to their limit in the table. Many goods have no such limit. */
export const isLimitReached = (context: Context, goods: Row<'SHOP'>): boolean =>
  limitOf(goods, countsOf(context, goods, null))?.left === 0;

/** How often the player has bought some goods. Without a limit, only purchases since the last refresh count. */
export function countsOf(context: Context, goods: Row<'SHOP'>, shelf: Shelf | null) {
  const { today, week, ever } = purchasesOf(context);
  const { id } = goods;
  const counts = { buyNum: today[id] ?? 0, weekTimes: week[id] ?? 0, historyTimes: ever[id] ?? 0 };
  const hasLimit = !!limitOf(goods, counts);
  return shelf && !hasLimit ? { ...counts, buyNum: shelf.bought[id] ?? 0 } : counts;
}

/** The player's purchases of some goods, for the client. */
export function goodsRecord(context: Context, goods: Row<'SHOP'>, shelf: Shelf | null) {
  const counts = countsOf(context, goods, shelf);
  const { buyNum: todayTimes, weekTimes, historyTimes } = counts;
  const hasLimit = !!limitOf(goods, counts);
  const isSoldOutUntilRefresh = !!shelf && !hasLimit && todayTimes > 0;
  return { shopId: goods.id, todayTimes, weekTimes, historyTimes, status: Number(isSoldOutUntilRefresh) };
}
