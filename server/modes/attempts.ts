import { purchaseCost } from '../../src/core/purchaseCost';
import { splitList } from '../../src/core/splitList';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import { isInBattle } from '../battle/battles';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { holdGold, ITEM, pay, repayGold } from '../player/rewards';
import { row, type Row, table } from '../core/tables';
import { countDeed, Deed } from '../tasks/deeds';
import { translate } from '../core/translation';

// Attempts for battles and other things that a player can do a number of times, mostly in a day. Some are free, and he
// can buy more for gold (`buyAttempts`). Their kind is a purchase id, a row of `PURCHASE`. For battles it is the battle
// type.
//
// Attempts of some kinds are worth nothing when, for example, a boss is beaten: then `payBack` refunds them. Until the
// player uses such an attempt, its gold does not count as spent.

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

/** How often the player may still buy these attempts today. His VIP level decides. */
export function purchasesLeft(context: Context, purchaseId: number): number {
  // `vip_item` names the column of the table `VIP` with the limit for these attempts.
  const column = row('PURCHASE', purchaseId)?.vip_item as keyof Row<'VIP'> | undefined;
  const limit = Number(column ? row('VIP', attributesOf(context.player)[VIP_LEVEL])?.[column] : 0);
  return Math.max(0, limit - (purchasesOf(context).bought[purchaseId] ?? 0));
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
const pricesOf = ({ cost }: Row<'PURCHASE'>): number[] => splitList(cost).map(Number);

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

const purchaseEffects = new Map<number, (context: Context, count: number) => void>();

/** Registers what a purchase of this id brings in place of attempts, such as power for the treasure hunt. */
export function onPurchase(purchaseId: number, bring: (context: Context, count: number) => void): void {
  purchaseEffects.set(purchaseId, bring);
}

const saleChecks = new Map<number, (context: Context) => void>();

/**
 * Bought attempts of this id are refunded if they can no longer be used, see `payBack`. `check` refuses to sell
 * attempts that the player could not use any more.
 */
export function sellOnlyIf(purchaseId: number, check: (context: Context) => void): void {
  saleChecks.set(purchaseId, check);
}

const isRefundable = (id: number): boolean => saleChecks.has(id);

/**
 * Sells attempts for gold, up to the limit of the player's VIP level. Always sends the new count, from which the client
 * computes the next price.
 */
export function buyAttempts(context: Context, purchaseId: number, count: number): void {
  const offer = row('PURCHASE', purchaseId);
  const { bought, used } = purchasesOf(context);
  need(offer && count > 0 && count <= purchasesLeft(context, purchaseId));
  // Refuses attempts that the player could no longer use, for example because the boss is beaten.
  saleChecks.get(purchaseId)?.(context);

  const boughtBefore = bought[purchaseId] ?? 0;
  const gold = purchaseCost(pricesOf(offer), boughtBefore, count);
  if (isRefundable(purchaseId)) {
    holdGold(context, gold);
    // `payBack` finds the buyers in this list.
    const buyers = buyersOf(context.server, purchaseId);
    if (!buyers.includes(context.player.uid)) buyers.push(context.player.uid);
  } else pay(context, `${ITEM}:${GOLD}:${gold}`);

  bought[purchaseId] = boughtBefore + count;
  // Some purchases bring something other than attempts, such as power.
  purchaseEffects.get(purchaseId)?.(context, count);
  sendAttempts(context, purchaseId, used[purchaseId], bought[purchaseId]);
}

/**
 * Refunds by mail the bought attempts that can no longer be used, for example because a player has beaten the boss.
 * `cause` is the context of his request, or only the server. With `isAffected`, only these buyers get a refund.
 */
export function payBack(
  cause: Pick<Context, 'server'>,
  purchaseId: number,
  isAffected: (uid: number) => boolean = () => true,
): void {
  const { server } = cause;
  for (const uid of buyersOf(server, purchaseId).filter(isAffected)) {
    const buyer = server.playerByUid(uid);
    if (!buyer) continue;
    // A player whose own request is the cause receives the change in order with its other messages.
    const isOwnRequest = cause instanceof Context && cause.player === buyer;
    if (isOwnRequest) payBackTo(cause, purchaseId);
    else changePlayer(server, buyer, (context) => payBackTo(context, purchaseId));
  }
}

/**
 * Refunds a player's purchases of which he has used no attempt. If a purchase brings two attempts and he has three
 * left, one purchase is refunded.
 */
function payBackTo(context: Context, purchaseId: number): void {
  const offer = row('PURCHASE', purchaseId)!;
  const { time: attemptsPerPurchase } = offer;
  const { bought, used } = purchasesOf(context);
  // A battle that is still being fought will use up one attempt.
  const unusedAttempts = attemptsLeft(context, purchaseId) - (isInBattle(context.player, purchaseId) ? 1 : 0);
  const purchases = bought[purchaseId] ?? 0;
  const unusedPurchases = Math.min(purchases, Math.floor(unusedAttempts / attemptsPerPurchase));
  if (unusedPurchases <= 0) return;
  const usedPurchases = purchases - unusedPurchases;
  bought[purchaseId] = usedPurchases;
  // Each purchase has a price of its own. The last ones are refunded.
  const gold = purchaseCost(pricesOf(offer), usedPurchases, unusedPurchases);
  // Refundable attempts have the id of their battle type, and `FORMATION` has its name.
  const modeName = row('FORMATION', purchaseId)!.title;
  repayGold(context, gold, translate('attempts at the {s1} that came too late', modeName));
  sendAttempts(context, purchaseId, used[purchaseId], usedPurchases);
}

/** Uids of the players who have bought attempts of this id today. */
function buyersOf({ world, now }: GameServer, purchaseId: number): number[] {
  const sales = world.slice('attemptsSold', () => ({ day: 0, to: {} as Record<string, number[]> }));
  const today = gameDay(now);
  if (sales.day < today) Object.assign(sales, { day: today, to: {} });
  return (sales.to[purchaseId] ??= []);
}
