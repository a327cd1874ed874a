import { purchaseCost } from '../../src/core/purchaseCost';
import { splitList } from '../../src/core/splitList';
import { attributes, GOLD, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { row, type Row, table } from '../core/tables';

interface Purchases {
  day: number;
  bought: Record<string, number>;
  used: Record<string, number>;
}

/** How often the player has bought and used attempts, by purchase id. Most begin anew when the day turns. */
export function purchases({ player, now }: Context): Purchases {
  const own = player.slice<Purchases>('purchases', () => ({ day: 0, bought: {}, used: {} }));
  const day = gameDay(now);
  if (own.day !== day)
    for (const [id, { reset_time }] of table('PURCHASE')) if (reset_time) own.bought[id] = own.used[id] = 0;
  own.day = day;
  return own;
}

export function attemptsLeft(context: Context, id: number): number {
  const price = row('PURCHASE', id);
  const { bought, used } = purchases(context);
  return price ? Math.max(0, price.freetime + (bought[id] ?? 0) * price.time - (used[id] ?? 0)) : 0;
}

/** Takes attempts of today and tells the client; refuses when too few are left. */
export function useAttempts(context: Context, id: number, count = 1): void {
  need(attemptsLeft(context, id) >= count);
  takeAttempts(context, id, count);
}

/** For what has been fought: where none is left any more, the next one that is bought makes up for it. */
export function takeAttempts(context: Context, id: number, count = 1): void {
  const { bought, used } = purchases(context);
  used[id] = (used[id] ?? 0) + count;
  tellAttempts(context, id, used[id], bought[id]);
}

/** What a client takes as the uses of today; some modes keep a count of their own there. */
export function tellAttempts(context: Context, type: number, count = 0, buyCount = 0): void {
  context.push('ProtoCampaign_CampaignTogetherBuyPurchaseReq', { type, count, buyCount, boo1: 0 });
}

const bringers = new Map<number, (context: Context, count: number) => void>();

/** Purchases of this id bring something at once, instead of attempts. */
export function onPurchase(id: number, bring: (context: Context, count: number) => void): void {
  bringers.set(id, bring);
}

const usable = new Map<number, (context: Context) => void>();

/** Nobody pays for attempts that he could not use before they lapse: `check` refuses then. */
export function sellOnlyIf(id: number, check: (context: Context) => void): void {
  usable.set(id, check);
}

/** How often the player may still buy them today. */
export function purchasesLeft(context: Context, id: number): number {
  const column = row('PURCHASE', id)?.vip_item as keyof Row<'VIP'> | undefined;
  const allowed = Number(column ? row('VIP', attributes(context.player)[VIP_LEVEL])?.[column] : 0);
  return Math.max(0, allowed - (purchases(context).bought[id] ?? 0));
}

/**
 * Sells further attempts for gold; refuses beyond what his VIP level allows. The client hears of it whichever window sold them: by
 * their count it knows the next price.
 */
export function buyAttempts(context: Context, id: number, count: number): void {
  const purchase = row('PURCHASE', id);
  const { bought, used } = purchases(context);
  need(purchase && count > 0 && count <= purchasesLeft(context, id));
  usable.get(id)?.(context);
  pay(context, `${ITEM}:${GOLD}:${purchaseCost(splitList(purchase.cost).map(Number), bought[id] ?? 0, count)}`);
  bought[id] = (bought[id] ?? 0) + count;
  bringers.get(id)?.(context, count);
  tellAttempts(context, id, used[id], bought[id]);
}
