import { purchaseCost } from '../../src/core/purchaseCost';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import { isInBattle } from '../battle/battles';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { holdGold, ITEM, pay, repayGold } from '../player/rewards';
import { existingRow, row } from '../core/tables';
import { translate } from '../core/translation';
import { purchasesOf, attemptsLeft, pricesOf, sendAttempts, saleChecks, isRefundable } from './attempts';
import { columnText } from '../../src/core/columnText';

// Players buy attempts for gold, up to the limit of their VIP level. Attempts of some kinds are refunded when nobody
// can use them any more, for example because a boss is beaten (`payBack`).

/** How often the player may still buy these attempts today. His VIP level decides. */
export function purchasesLeft(context: Context, purchaseId: number): number {
  // `vip_item` names the column of the table `VIP` with the limit for these attempts.
  const column = row('PURCHASE', purchaseId)?.vip_item ?? '';
  const limit = Number(columnText(row('VIP', attributesOf(context.player)[VIP_LEVEL]), column));
  return Math.max(0, limit - (purchasesOf(context).bought[purchaseId] ?? 0));
}

const purchaseEffects = new Map<number, (context: Context, count: number) => void>();

/** Registers what a purchase of this id brings in place of attempts, such as power for the treasure hunt. */
export function onPurchase(purchaseId: number, bring: (context: Context, count: number) => void): void {
  purchaseEffects.set(purchaseId, bring);
}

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
  const offer = existingRow('PURCHASE', purchaseId);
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
  const modeName = existingRow('FORMATION', purchaseId).title;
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
