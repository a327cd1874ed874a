import { purchaseCost } from '../../src/core/purchaseCost';
import { splitList } from '../../src/core/splitList';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { need } from '../core/Refusal';
import { row, type Row, table } from '../core/tables';
import { countDeed, Deed } from '../tasks/deeds';

// Attempts for battles and other things that a player can do a number of times, mostly in a day. Some are free, and he
// can buy more for gold (`attemptSales`). Their kind is a purchase id, a row of `PURCHASE`. For battles it is the
// battle type.
//
// Attempts of some kinds are refundable: they are worth nothing when, for example, a boss is beaten. Until the player
// uses such an attempt, its gold does not count as spent.

interface Purchases {
  /** Game day of the last reset. */
  day: number;
  /** How often the player has bought attempts, by purchase id. One purchase can bring several attempts. */
  bought: Record<string, number>;
  /** Used attempts by purchase id. */
  used: Record<string, number>;
}

/** Attempts that the player has bought and used, by purchase id. Those with a `reset_time` start again every day. */
export function purchasesOf({ player, now }: Context): Purchases {
  const purchases = player.slice<Purchases>('purchases', () => ({ day: 0, bought: {}, used: {} }));
  const today = gameDay(now);
  if (purchases.day >= today) return purchases;
  for (const [purchaseId, { reset_time: isDaily }] of table('PURCHASE'))
    if (isDaily) purchases.bought[purchaseId] = purchases.used[purchaseId] = 0;
  purchases.day = today;
  return purchases;
}

/** Free and bought attempts that the player can still use. */
export function attemptsLeft(context: Context, purchaseId: number): number {
  const { bought, used } = purchasesOf(context);
  const offer = row('PURCHASE', purchaseId);
  if (!offer) return 0;
  const { freetime: free, time: perPurchase } = offer;
  return Math.max(0, free + (bought[purchaseId] ?? 0) * perPurchase - (used[purchaseId] ?? 0));
}

/** Uses up attempts and sends the new count. Refuses when too few are left. */
export function useAttempts(context: Context, purchaseId: number, count = 1): void {
  need(attemptsLeft(context, purchaseId) >= count);
  takeAttempts(context, purchaseId, count);
}

/**
 * Uses up attempts after a battle. Never refuses: if the player has no attempt left, the next one that he buys is used
 * up at once.
 */
export function takeAttempts(context: Context, purchaseId: number, count = 1): void {
  const purchases = purchasesOf(context);
  const spentBefore = goldOfUsedAttempts(purchases, purchaseId);
  purchases.used[purchaseId] = (purchases.used[purchaseId] ?? 0) + count;
  // Gold for refundable attempts counts as spent only when they are used.
  const newlySpent = goldOfUsedAttempts(purchases, purchaseId) - spentBefore;
  if (newlySpent) countDeed(context, Deed.SPENT, newlySpent);
  sendAttempts(context, purchaseId, purchases.used[purchaseId], purchases.bought[purchaseId]);
}

/** Prices in gold of the first, second … purchase. */
export const pricesOf = ({ cost }: Row<'PURCHASE'>): number[] => splitList(cost).map(Number);

/**
 * Gold that the player has paid for the refundable attempts that he has used. 0 for other attempts, whose gold counted
 * as spent when he bought them.
 */
function goldOfUsedAttempts({ bought, used }: Purchases, purchaseId: number): number {
  const offer = isRefundable(purchaseId) && row('PURCHASE', purchaseId);
  if (!offer) return 0;
  // Free attempts are used first.
  const usedPurchases = Math.ceil(((used[purchaseId] ?? 0) - offer.freetime) / offer.time);
  return purchaseCost(pricesOf(offer), 0, Math.min(bought[purchaseId] ?? 0, usedPurchases));
}

/** Sends how many attempts are used and bought. Some modes send a count of their own as `count`. */
export function sendAttempts(context: Context, type: number, count = 0, buyCount = 0): void {
  context.push('ProtoCampaign_CampaignTogetherBuyPurchaseReq', { type, count, buyCount, boo1: 0 });
}

export const saleChecks = new Map<number, (context: Context) => void>();

/**
 * Bought attempts of this id are refunded if they can no longer be used, see `payBack`. `check` refuses to sell
 * attempts that the player could not use any more.
 */
export function sellOnlyIf(purchaseId: number, check: (context: Context) => void): void {
  saleChecks.set(purchaseId, check);
}

export const isRefundable = (id: number): boolean => saleChecks.has(id);
