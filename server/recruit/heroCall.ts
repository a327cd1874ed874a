import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { choiceText, claimPack, type Pack, packState, sellPack } from '../activities/packs';
import { rowsOf, type Run, runIn, runningOf, runOf } from '../activities/schedule';
import {
  type RunProgress,
  runProgressOf,
  fillText,
  type Granted,
  onActivity,
  OPEN,
  TAKEN,
  rewardStatus,
} from '../activities/state';
import { addMessage } from '../activities/activityMessages';
import { ownStateMessage } from '../activities/activityChanges';
import { GOLD } from '../player/attributes';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { pay, parseRewards, multiplyRewards } from '../player/rewards';
import { numberSetting, type Row, row, setting, table } from '../core/tables';
import { PER_OFFER } from '../../src/activity/rowRules';
import { starCards, claimStarCard, sellStarCard } from './starCards';

// The hero call, an event: the player chooses which hero it features. Draws from one of the pools can bring this hero,
// and a shop sells items for him. There are also battles against him: some are free, more are sold for gold.
//
// The shop has two kinds of offers: packs cost money, the others gold or items.

const { ACTIVITY_RECRUIT: WHEEL, ACTIVITY_HERO_RECRUIT: CALL } = PanelManageIdx;

// The featured hero

/** Heroes that the player can feature, the featured one first. */
function candidatesOf(run: Run, { counters }: RunProgress): string[] {
  const heroes = run.define.param.split(':');
  const first = (counters.featured ?? 0) % heroes.length;
  return [...heroes.slice(first), ...heroes.slice(0, first)];
}

export const heroOfCall = (run: Run, progress: RunProgress) => Number(candidatesOf(run, progress)[0]);

/** Features the next of the heroes among which the player can choose. */
on('ProtoActivity_ActivityChangeHeroReq', (_request, context) => {
  const run = runningOf(context, CALL);
  const { counters } = runProgressOf(context.player, run);
  counters.featured = (counters.featured ?? 0) + 1;
  context.push('ProtoActivity_ActivityGetActivityInfoReq', ownStateMessage(context, run));
  return { activityId: run.activityId };
});

/**
 * Called when the player recruits from the pool to which the hero call (an event) adds the featured hero. Returns this
 * hero, or 0 if no call is running. Also counts for the rewards of the call how often the player recruits.
 */
export function drawFromCall(context: Context, count: number): number {
  const run = runIn(context, CALL);
  if (!run) return 0;
  const progress = runProgressOf(context.player, run);
  progress.counters.draws = (progress.counters.draws ?? 0) + count;
  return heroOfCall(run, progress);
}

// Rewards and offers

onActivity(CALL, {
  /**
   * Shows the rewards for frequent recruiting, the offers of the shop and the star cards, and how many battles of the
   * event the player has bought and fought.
   */
  show(context, run, progress) {
    const { draws = 0, buyTime: battlesBought = 0, atkTime: battlesFought = 0 } = progress.counters;
    const drawRewards = [...rowsOf(run, 'HeroRecruit').values()].map(({ id, num: neededDraws }) => {
      const status = rewardStatus(!!progress.taken[id], draws >= neededDraws);
      return [id, { proc: String(draws), totalproc: String(neededDraws), status }];
    });

    const offers = [...shopOffersOf(run).values()].map((offer) => {
      if (isPack(offer)) return [offer.id, packState(progress, packOf(run, progress, offer))];
      const leftnum = offer.time - (progress.taken[purchaseKey(offer, context.now)] ?? 0);
      return [offer.id, { leftnum, status: leftnum > 0 ? OPEN : TAKEN }];
    });

    // While the wheel is running too, players see only its star cards. After the end of the call, nobody sees this
    // list: it is read once more to mail unclaimed rewards, also those of the star cards.
    const hasEnded = context.now >= run.end;
    const showsCards = hasEnded || !hasWheel(context);
    const shownCards = showsCards ? starCards(context.player, heroOfCall(run, progress), progress) : [];

    return {
      rows: Object.fromEntries([...drawRewards, ...offers, ...shownCards]),
      counters: { buyTime: battlesBought, atkTime: battlesFought },
      // The client reads the heroes from the text of the event: the featured one, then those that can replace him.
      fillings: [candidatesOf(run, progress).join(':')],
      texts: choiceText(progress),
    };
  },
  /** `awardId` is the id of a star card, of a reward for frequent recruiting, or of an offer. */
  claim(context, run, progress, awardId) {
    const card = row('StarCard', awardId);
    if (card) return claimStarCard(context.player, heroOfCall(run, progress), progress, card);
    const drawReward = rowsOf(run, 'HeroRecruit').get(String(awardId));
    if (drawReward) return claimDrawReward(context, run, progress, drawReward);
    const { offer, count } = offerIn(run, awardId);
    return isPack(offer)
      ? claimPack(progress, packOf(run, progress, offer))
      : sellForGold(context, run, progress, offer, count);
  },
  sell({ player }, run, progress, product, [id]) {
    const card = row('StarCard', id);
    if (card) return sellStarCard(player, heroOfCall(run, progress), progress, card, product);
    const offer = shopOffersOf(run).get(id);
    return sellPack(progress, offer && packOf(run, progress, offer), product);
  },
  /** At the end of the event: the gold for battles that the player has bought and not fought. */
  owed({ player }, run) {
    const { counters, battlesLeft } = challengesOf(player, run);
    const unusedBattles = Math.min(counters.buyTime ?? 0, battlesLeft);
    // Counted as fought, so that they are repaid only once.
    counters.atkTime = (counters.atkTime ?? 0) + Math.max(0, unusedBattles);
    return unusedBattles > 0 ? [`3:${GOLD}:${unusedBattles * numberSetting(Setting.CALL_CHALLENGE_PRICE)}`] : [];
  },
});

/** Whether the wheel runs at the same time. */
const hasWheel = (context: Context) =>
  [...table('ACTIVITY_PLAN').values()].some(
    (plan) => row('ACTIVITY_DEFINE', plan.define)?.panelid === WHEEL && runOf(context, plan),
  );

/** How many battles of the hero call the player can still fight, and how many more he can buy. */
export function challengesOf(player: Player, run: Run) {
  const { counters } = runProgressOf(player, run);
  const [free, forSale] = splitList(setting(Setting.CALL_CHALLENGES)).map(Number);
  const { buyTime = 0, atkTime = 0 } = counters;
  return { counters, battlesLeft: free + buyTime - atkTime, forSale: forSale - buyTime };
}

/** Gives the reward for recruiting a number of times during the call. All players see a message about it. */
function claimDrawReward(
  context: Context,
  run: Run,
  progress: RunProgress,
  { id, num, rewards }: Row<'HeroRecruit'>,
): Granted {
  const { taken, counters } = progress;
  need(!taken[id] && (counters.draws ?? 0) >= num, Text.NOT_REACHED);
  taken[id] = 1;
  const reward = callText(run, progress, rewards);
  const [{ id: item, count }] = parseRewards(reward);
  addMessage(context, run, 'record', `${profileOf(context.player).name},${item},${count}`);
  return { row: id, reward };
}

/** The offers in the shop of the hero call. Their table is the second one that the event names. */
const shopOffersOf = (run: Run) => rowsOf(run, 'HeroRecruitShop', 1);

/** Whether an offer costs money. */
const isPack = ({ rechargeid }: Row<'HeroRecruitShop'>) => !!rechargeid;

/** Reads which offer a player wants, and how often: 12 is offer 12 once, and 12003 is offer 12 three times. */
function offerIn(run: Run, awardId: number) {
  const hasCount = awardId >= PER_OFFER;
  const id = hasCount ? Math.floor(awardId / PER_OFFER) : awardId;
  const count = hasCount ? awardId % PER_OFFER : 1;
  const offer = shopOffersOf(run).get(String(id));
  need(offer && count > 0);
  return { offer, count };
}

/** Sells an offer for gold or items, `count` times at once. */
function sellForGold(
  context: Context,
  run: Run,
  progress: RunProgress,
  offer: Row<'HeroRecruitShop'>,
  count: number,
): Granted {
  const key = purchaseKey(offer, context.now);
  const countAfterPurchase = (progress.taken[key] ?? 0) + count;
  need(countAfterPurchase <= offer.time, Text.NONE_LEFT_FOR_YOU);
  pay(context, multiplyRewards(offer.cost, count));
  progress.taken[key] = countAfterPurchase;
  return { row: offer.id, reward: multiplyRewards(callText(run, progress, offer.rewards), count) };
}

/** Key that counts the purchases of an offer. It contains the day if the limit is per day. */
const purchaseKey = ({ id, times: isLimitPerDay }: Row<'HeroRecruitShop'>, now: number) =>
  Number(isLimitPerDay) === 1 ? `${id}_${gameDay(now)}` : String(id);

/** An offer for money. */
const packOf = (run: Run, progress: RunProgress, offer: Row<'HeroRecruitShop'>): Pack => ({
  id: offer.id,
  rechargeid: offer.rechargeid,
  rewards: callText(run, progress, offer.rewards),
  limit: offer.time,
  // The souls in it are those of the featured hero.
  varies: true,
});

/** Replaces the placeholders in a reward by the souls and the talent stones of the featured hero. */
function callText(run: Run, progress: RunProgress, text: string): string {
  const [hero] = candidatesOf(run, progress);
  const talentStone = `14${hero}`;
  return fillText(text, String(row('HERO', hero)?.needSoul), talentStone);
}
