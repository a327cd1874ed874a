import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Text } from '../../src/core/texts';
import { rowsOf, type Run } from './schedule';
import { onActivity, OPEN, TAKEN } from './state';
import { countUpTo } from '../core/daily';
import { need } from '../core/Refusal';
import { pay, parseRewards } from '../player/rewards';

// An activity that sells the souls of heroes. Each player can buy a limited number of souls of each hero.

/** Number of the largest of the three offers for each hero. */
const LARGEST_OFFER = 3;
type OfferNumber = 1 | 2 | 3;

/** Returns an offer for a hero. `award` is ten times the id of the hero's row, plus the number of the offer. */
function offerOf(run: Run, award: number) {
  const heroId = Math.floor(award / 10);
  const offerNumber = award % 10;
  const hero = rowsOf(run, 'GATHER_HERO').get(String(heroId));
  need(hero && offerNumber >= 1 && offerNumber <= LARGEST_OFFER, Text.SOLD_OUT);
  return {
    heroId,
    souls: hero[`item${offerNumber as OfferNumber}`],
    cost: hero[`cost${offerNumber as OfferNumber}`],
    mostSouls: Number(hero.limitetime),
    // The table limits the purchases only for the largest offer. 0: no limit.
    mostPurchases: offerNumber === LARGEST_OFFER ? hero.time3 : 0,
  };
}

onActivity(PanelManageIdx.ACTIVITY_GATHER_HERO, {
  show: (_context, run, { taken: soulsBought, counters }) => ({
    rows: Object.fromEntries(
      [...rowsOf(run, 'GATHER_HERO').values()].map(({ id, limitetime: mostSouls }) => {
        const leftnum = Number(mostSouls) - (soulsBought[id] ?? 0);
        return [id, { leftnum, status: leftnum > 0 ? OPEN : TAKEN }];
      }),
    ),
    counters,
  }),
  /** Sells an offer of hero souls, as long as the player stays within the limits for this hero. */
  claim(context, run, { taken: soulsBought, counters: purchases }, award) {
    const { heroId, souls, cost, mostSouls, mostPurchases } = offerOf(run, award);
    const soulsAfterwards = (soulsBought[heroId] ?? 0) + parseRewards(souls)[0].count;
    need(soulsAfterwards <= mostSouls, Text.SOLD_OUT);
    // If `pay` refuses, the whole request is rolled back, with this count.
    if (mostPurchases) need(countUpTo(purchases, heroId, mostPurchases), Text.SOLD_OUT);
    pay(context, cost);
    soulsBought[heroId] = soulsAfterwards;
    return { row: heroId, reward: souls };
  },
});
