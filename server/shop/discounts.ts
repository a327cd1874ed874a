import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { PACKS_CARD_DAYS } from '../../src/shop/recharge/cardRules';
import { type Pack, packState, paidKey, paidRewards, sellPack } from '../activities/packs';
import { rowsOf, type Run } from '../activities/schedule';
import { CLAIMABLE, type RunProgress, onActivity, OPEN } from '../activities/state';
import { renewDaily } from '../activities/steps';
import type { Context } from '../core/Context';
import { gameDay, nextDay } from '../core/daily';
import { addOwed } from '../core/records';
import { need } from '../core/Refusal';
import type { Row } from '../core/tables';
import { mergeRewards, multiplyRewards } from '../player/rewards';
import { cardUntil } from './cardDays';
import type { Purchase } from './payments';

// An activity that sells four packs a day, and a card that brings all of them for a week. On each new day, the packs of
// earlier days that the player has missed are mailed first

const packsOfDay = (run: Run) => [...rowsOf(run, 'PAY_DISCOUNT').values()];

/**
 * End of the card, always the beginning of a game day. Cards from older versions ended at the hour of their purchase.
 */
const cardEnd = ({ counters }: RunProgress): number => (counters.buyTime ? nextDay(counters.buyTime - 1) : 0);

/**
 * Packs that the player has missed since his last visit: those that he paid for but did not claim, and for each day
 * with the card all that he did not take.
 */
function pastDiscounts({ now }: Context, run: Run, progress: RunProgress): string[] {
  // `paidRewards` marks these packs as taken, so the card does not bring them again for the same day.
  const paidPacks = paidRewards(progress, packsOfDay(run));

  // Example: the player was last here on Monday, and today is Thursday. With the card he has missed three packs of each
  // kind, or two if he took Monday's. `today` and `taken` are still those of the last visit.
  const lastVisit = progress.counters.today;
  const endOfMissedDays = Math.min(gameDay(cardEnd(progress)), gameDay(now));
  const cardPacks = packsOfDay(run).flatMap(({ id, rewards }) => {
    const firstMissedDay = progress.taken[id] ? lastVisit + 1 : lastVisit;
    const missedDays = endOfMissedDays - firstMissedDay;
    return missedDays > 0 ? multiplyRewards(rewards, missedDays) : [];
  });
  return [...paidPacks, ...cardPacks];
}

/** On a new day, offers all packs again, and mails those that the player has missed. */
const renewDiscounts = (context: Context, run: Run, progress: RunProgress): void =>
  renewDaily(context, run, progress, () => pastDiscounts(context, run, progress));

/** Whether the player can buy or claim a pack today. With the card he can claim all of them. */
function discountState(context: Context, progress: RunProgress, pack: Pack) {
  const state = packState(progress, pack);
  const isFree = state.status === OPEN && context.now < cardEnd(progress);
  return isFree ? { ...state, status: CLAIMABLE } : state;
}

/**
 * Sells the card. The player can renew it before it ends, but only after he has claimed all of today's packs. The
 * renewed card begins when the previous one ends.
 */
function sellDiscountCard(context: Context, run: Run, progress: RunProgress, product: Row<'RECHARGE'>): Purchase {
  const isCard = product.id === GameDataConfig.RECHARGE_ID_2060060;
  need(isCard);
  const hasCard = context.now < cardEnd(progress);
  const canRenew = packsOfDay(run).every((pack) => progress.taken[pack.id]);
  return {
    name: run.plan.name,
    // The reason why the sale is refused.
    closed: hasCard && !canRenew ? Text.BOUGHT : undefined,
    // Runs when the player has paid.
    credit() {
      const beginsToday = !hasCard;
      if (beginsToday) {
        // The card brings all packs of the day on which it begins. The player can claim those that he has not bought
        // today. The others are mailed, so that he gets them once for his payment and once for the card.
        const boughtToday = packsOfDay(run).filter((pack) => packState(progress, pack).status !== OPEN);
        addOwed(context, { [run.plan.name]: boughtToday.map(({ rewards }) => rewards) });
      }
      progress.counters.buyTime = cardUntil(cardEnd(progress), PACKS_CARD_DAYS, context.now);
    },
  };
}

onActivity(ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT, {
  /** Shows today's packs, and when the card ends. */
  show(context, run, progress) {
    renewDiscounts(context, run, progress);
    return {
      rows: Object.fromEntries(packsOfDay(run).map((pack) => [pack.id, discountState(context, progress, pack)])),
      counters: { buyTime: cardEnd(progress) },
    };
  },
  /** Sells one of today's packs, or the card if the order names no pack. */
  sell(context, run, progress, product, [id]) {
    renewDiscounts(context, run, progress);
    const isPack = !!Number(id);
    if (!isPack) return sellDiscountCard(context, run, progress, product);
    const hasCard = context.now < cardEnd(progress);
    need(!hasCard, Text.BOUGHT);
    return sellPack(progress, rowsOf(run, 'PAY_DISCOUNT').get(id), product);
  },
  /** Gives a pack of today that the player has paid for, or that his card brings. Id 0 means all of them. */
  claim(context, run, progress, id) {
    renewDiscounts(context, run, progress);
    const requested = packsOfDay(run).filter((pack) => !id || pack.id === id);
    const claimable = requested.filter((pack) => discountState(context, progress, pack).status === CLAIMABLE);
    need(claimable.length, Text.NOT_REACHED);
    for (const pack of claimable) {
      progress.taken[pack.id] = 1;
      // Uses up the payment, if the pack was paid for. Otherwise it could be claimed again.
      progress.counters[paidKey(pack.id)] = 0;
    }
    return { row: claimable[0].id, reward: mergeRewards(claimable.map(({ rewards }) => rewards)) };
  },
  /** Packs for the remaining days of the card. Today's packs are claimed like others. */
  owed({ now }, run, progress) {
    const lastDayOfCard = gameDay(cardEnd(progress)) - 1;
    const daysLeft = lastDayOfCard - gameDay(now);
    return daysLeft > 0 ? packsOfDay(run).map(({ rewards }) => multiplyRewards(rewards, daysLeft)) : [];
  },
});
