import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { choiceText } from '../activities/packs';
import { rowsOf, type Run, runIn, runOf } from '../activities/schedule';
import { type RunProgress, runProgressOf, type Granted, onActivity, rewardStatus } from '../activities/state';
import { addMessage } from '../activities/activityMessages';
import { GOLD } from '../player/attributes';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { parseRewards } from '../player/rewards';
import { numberSetting, type Row, row, setting, table } from '../core/tables';
import { candidatesOf, heroOfCall, rewardForHero } from './featuredHero';
import { claimOffer, offerStates, sellOffer } from './heroCallShop';
import { starCards, claimStarCard, sellStarCard } from './starCards';

// The hero call, an event: the player chooses which hero it features (`featuredHero`). Draws from one of the pools can
// bring this hero, and frequent draws bring rewards. `heroCallShop` sells items for him, and `heroCallBattles` has
// battles against him: some are free, more are sold for gold.
//
// `progress.counters` has the number of draws (`draws`) and of battles bought (`buyTime`) and fought (`atkTime`).

const { ACTIVITY_RECRUIT: WHEEL, ACTIVITY_HERO_RECRUIT: CALL } = PanelManageIdx;

/**
 * Called when the player recruits from the pool to which the hero call adds the featured hero. Returns this hero, or 0
 * if no call is running. Also counts for the rewards of the call how often the player recruits.
 */
export function drawFromCall(context: Context, count: number): number {
  const run = runIn(context, CALL);
  if (!run) return 0;
  const progress = runProgressOf(context.player, run);
  progress.counters.draws = (progress.counters.draws ?? 0) + count;
  return heroOfCall(run, progress);
}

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
    const offers = offerStates(run, progress, context.now);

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
    return claimOffer(context, run, progress, awardId);
  },
  sell({ player }, run, progress, product, [id]) {
    const card = row('StarCard', id);
    if (card) return sellStarCard(player, heroOfCall(run, progress), progress, card, product);
    return sellOffer(run, progress, id, product);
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
  const reward = rewardForHero(run, progress, rewards);
  const [{ id: item, count }] = parseRewards(reward);
  addMessage(context, run, 'record', `${profileOf(context.player).name},${item},${count}`);
  return { row: id, reward };
}

/** How many battles of the hero call the player can still fight, and how many more he can buy. */
export function challengesOf(player: Player, run: Run) {
  const { counters } = runProgressOf(player, run);
  const [free, forSale] = splitList(setting(Setting.CALL_CHALLENGES)).map(Number);
  const { buyTime = 0, atkTime = 0 } = counters;
  return { counters, battlesLeft: free + buyTime - atkTime, forSale: forSale - buyTime };
}
