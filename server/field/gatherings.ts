import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { choiceText, claimPack, packState, sellPack } from '../activities/packs';
import { isRunning, rowsOf, type Run, runningActivities } from '../activities/schedule';
import { onActivity, OPEN, TAKEN } from '../activities/state';
import { countUpTo } from '../core/daily';
import { need, refuse } from '../core/Refusal';
import { pay, parseRewards } from '../player/rewards';
import { onSign } from '../player/signs';
import { setting } from '../core/tables';

// Gift packs whose contents the player chooses

onActivity(PanelManageIdx.ACTIVITY_CHOOSE_GIFT, {
  show: (_context, run, deeds) => ({
    rows: Object.fromEntries([...rowsOf(run, 'GiftPay_1').values()].map((pack) => [pack.id, packState(deeds, pack)])),
    texts: choiceText(deeds),
  }),
  claim: (_context, run, deeds, id) => claimPack(deeds, rowsOf(run, 'GiftPay_1').get(String(id))),
  sell: (_context, run, deeds, product, [id, choices]) =>
    sellPack(deeds, rowsOf(run, 'GiftPay_1').get(id), product, choices),
});

// Sale of hero souls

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

/** Each player can buy a limited number of souls of each hero. */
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

// Rewards for answering surveys. `signs` stores which surveys the player has answered.

/** Reads which survey a player has answered. The value comes from the client as JSON. */
function surveyOf(value: string): { season?: number; actId?: number } {
  try {
    return JSON.parse(value) ?? {};
  } catch {
    refuse();
  }
}

onSign('diaocha', (value, context, signs) => {
  const { season, actId } = surveyOf(value);
  const surveys = runningActivities(context, ({ panelid }) => panelid === PanelManageIdx.ACTIVITY_DIAOCHA);
  const run = surveys.find(({ activityId, plan }) => activityId === actId && plan.id === season);
  need(run && isRunning(run, context.now), Text.IS_OVER);
  need(!signs[`diaocha${season}`], Text.CLAIMED);
  signs[`diaocha${season}`] = String(Math.floor(context.now));
  return setting(Setting.SURVEY_REWARD);
});
