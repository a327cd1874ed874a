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

interface Purchases {
  day: number;
  bought: Record<string, number>;
  used: Record<string, number>;
}

/** Attempts that the player has bought and used, by purchase id. Those with a `reset_time` start again every day. */
export function purchasesOf({ player, now }: Context): Purchases {
  const purchases = player.slice<Purchases>('purchases', () => ({ day: 0, bought: {}, used: {} }));
  const day = gameDay(now);
  if (purchases.day >= day) return purchases;
  for (const [id, { reset_time }] of table('PURCHASE')) if (reset_time) purchases.bought[id] = purchases.used[id] = 0;
  purchases.day = day;
  return purchases;
}

export function attemptsLeft(context: Context, id: number): number {
  const price = row('PURCHASE', id);
  const { bought, used } = purchasesOf(context);
  return price ? Math.max(0, price.freetime + (bought[id] ?? 0) * price.time - (used[id] ?? 0)) : 0;
}

/** Uses up attempts and sends the new count. Refuses when too few are left. */
export function useAttempts(context: Context, id: number, count = 1): void {
  need(attemptsLeft(context, id) >= count);
  takeAttempts(context, id, count);
}

/**
 * Uses up attempts after a battle. Never refuses: if the player has no attempt left, the next one that he buys is used
 * up at once.
 */
export function takeAttempts(context: Context, id: number, count = 1): void {
  const purchases = purchasesOf(context);
  const before = goldOfUsedAttempts(purchases, id);
  purchases.used[id] = (purchases.used[id] ?? 0) + count;
  const gold = goldOfUsedAttempts(purchases, id) - before;
  if (gold) countDeed(context, Deed.SPENT, gold);
  sendAttempts(context, id, purchases.used[id], purchases.bought[id]);
}

/**
 * Gold of the purchases whose attempts have been used. Gold for refundable attempts counts as spent only when they are
 * used.
 */
function goldOfUsedAttempts({ bought, used }: Purchases, id: number): number {
  const price = refundChecks.has(id) && row('PURCHASE', id);
  if (!price) return 0;
  const begun = Math.ceil(((used[id] ?? 0) - price.freetime) / price.time);
  return purchaseCost(splitList(price.cost).map(Number), 0, Math.min(bought[id] ?? 0, begun));
}

/** Sends how many attempts are used and bought. Some modes send a count of their own as `count`. */
export function sendAttempts(context: Context, type: number, count = 0, buyCount = 0): void {
  context.push('ProtoCampaign_CampaignTogetherBuyPurchaseReq', { type, count, buyCount, boo1: 0 });
}

const purchaseEffects = new Map<number, (context: Context, count: number) => void>();

/** Registers what a purchase of this id brings in place of attempts, such as power for the treasure hunt. */
export function onPurchase(id: number, bring: (context: Context, count: number) => void): void {
  purchaseEffects.set(id, bring);
}

const refundChecks = new Map<number, (context: Context) => void>();

/**
 * Bought attempts of this id are refunded if they can no longer be used, see `payBack`. `check` refuses to sell
 * attempts that the player could not use any more.
 */
export function sellOnlyIf(id: number, check: (context: Context) => void): void {
  refundChecks.set(id, check);
}

/** Uids of the players who have bought attempts of this id today. */
function buyersOf({ world, now }: GameServer, id: number): number[] {
  const sold = world.slice('attemptsSold', () => ({ day: 0, to: {} as Record<string, number[]> }));
  const day = gameDay(now);
  if (sold.day < day) Object.assign(sold, { day, to: {} });
  return (sold.to[id] ??= []);
}

/**
 * Refunds by mail the bought attempts that can no longer be used, for example because another player has beaten the
 * boss.
 */
export function payBack(by: Pick<Context, 'server'>, id: number, isMeant = (_uid: number) => true): void {
  const { server } = by;
  for (const uid of buyersOf(server, id).filter(isMeant)) {
    const player = server.playerByUid(uid);
    if (!player) continue;
    // For the player who caused the refund, use his own context: its pushes then keep their order.
    if (by instanceof Context && by.player === player) payBackTo(by, id);
    else changePlayer(server, player, (context) => payBackTo(context, id));
  }
}

function payBackTo(context: Context, id: number): void {
  const { cost, time } = row('PURCHASE', id)!;
  const { bought, used } = purchasesOf(context);
  // A battle that is still being fought will use up one attempt.
  const attempts = attemptsLeft(context, id) - Number(isInBattle(context.player, id));
  const unused = Math.min(bought[id] ?? 0, Math.floor(attempts / time));
  if (unused <= 0) return;
  bought[id] -= unused;
  const gold = purchaseCost(splitList(cost).map(Number), bought[id], unused);
  repayGold(context, gold, translate('attempts at the {s1} that came too late', row('FORMATION', id)!.title));
  sendAttempts(context, id, used[id], bought[id]);
}

/** Number of purchases that the player may still make today. */
export function purchasesLeft(context: Context, id: number): number {
  const column = row('PURCHASE', id)?.vip_item as keyof Row<'VIP'> | undefined;
  const allowed = Number(column ? row('VIP', attributesOf(context.player)[VIP_LEVEL])?.[column] : 0);
  return Math.max(0, allowed - (purchasesOf(context).bought[id] ?? 0));
}

/**
 * Sells attempts for gold, up to the limit of the player's VIP level. Always sends the new count, from which the client
 * computes the next price.
 */
export function buyAttempts(context: Context, id: number, count: number): void {
  const purchase = row('PURCHASE', id);
  const { bought, used } = purchasesOf(context);
  need(purchase && count > 0 && count <= purchasesLeft(context, id));
  refundChecks.get(id)?.(context);
  const gold = purchaseCost(splitList(purchase.cost).map(Number), bought[id] ?? 0, count);
  if (refundChecks.has(id)) {
    holdGold(context, gold);
    const buyers = buyersOf(context.server, id);
    if (!buyers.includes(context.player.uid)) buyers.push(context.player.uid);
  } else pay(context, `${ITEM}:${GOLD}:${gold}`);
  bought[id] = (bought[id] ?? 0) + count;
  purchaseEffects.get(id)?.(context, count);
  sendAttempts(context, id, used[id], bought[id]);
}
