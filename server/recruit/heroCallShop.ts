import { PER_OFFER } from '../../src/activity/rowRules';
import { Text } from '../../src/core/texts';
import { claimPack, type Pack, packState, sellPack } from '../activities/packs';
import { rowsOf, type Run } from '../activities/schedule';
import { type Granted, OPEN, type RunProgress, TAKEN } from '../activities/state';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { need } from '../core/Refusal';
import type { Row } from '../core/tables';
import { multiplyRewards, pay } from '../player/rewards';
import { rewardForHero } from './featuredHero';

// The shop of the hero call, which sells items for the featured hero. It has two kinds of offers: packs cost money, the
// others gold or items.

type Offer = Row<'HeroRecruitShop'>;

/** The offers of the shop. Their table is the second one that the event names. */
const offersOf = (run: Run) => rowsOf(run, 'HeroRecruitShop', 1);

/** Whether an offer costs money. */
const isPack = ({ rechargeid }: Offer) => !!rechargeid;

/** An offer for money. */
const packOf = (run: Run, progress: RunProgress, offer: Offer): Pack => ({
  id: offer.id,
  rechargeid: offer.rechargeid,
  rewards: rewardForHero(run, progress, offer.rewards),
  limit: offer.time,
  // The souls in it are those of the featured hero.
  varies: true,
});

/** Key that counts the purchases of an offer for gold or items. It contains the day if the limit is per day. */
const purchaseKey = ({ id, times: isLimitPerDay }: Offer, now: number) =>
  Number(isLimitPerDay) === 1 ? `${id}_${gameDay(now)}` : String(id);

/** Each offer, by its id, with how often the player can still buy it. */
export const offerStates = (run: Run, progress: RunProgress, now: number) =>
  [...offersOf(run).values()].map((offer) => {
    if (isPack(offer)) return [offer.id, packState(progress, packOf(run, progress, offer))];
    const leftnum = offer.time - (progress.taken[purchaseKey(offer, now)] ?? 0);
    return [offer.id, { leftnum, status: leftnum > 0 ? OPEN : TAKEN }];
  });

/**
 * Sells an offer for gold or items, or gives a pack that the player has paid for. `awardId` says which offer he wants,
 * and how often: 12 is offer 12 once, and 12003 is offer 12 three times.
 */
export function claimOffer(context: Context, run: Run, progress: RunProgress, awardId: number): Granted {
  const hasCount = awardId >= PER_OFFER;
  const id = hasCount ? Math.floor(awardId / PER_OFFER) : awardId;
  const count = hasCount ? awardId % PER_OFFER : 1;
  const offer = offersOf(run).get(String(id));
  need(offer && count > 0);
  if (isPack(offer)) return claimPack(progress, packOf(run, progress, offer));

  const key = purchaseKey(offer, context.now);
  const countAfterPurchase = (progress.taken[key] ?? 0) + count;
  need(countAfterPurchase <= offer.time, Text.NONE_LEFT_FOR_YOU);
  pay(context, multiplyRewards(offer.cost, count));
  progress.taken[key] = countAfterPurchase;
  return { row: offer.id, reward: multiplyRewards(rewardForHero(run, progress, offer.rewards), count) };
}

/** Sells a pack for money. */
export function sellOffer(run: Run, progress: RunProgress, id: string, product: Row<'RECHARGE'>) {
  const offer = offersOf(run).get(id);
  return sellPack(progress, offer && packOf(run, progress, offer), product);
}
