import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { MOST_STARS } from '../../src/core/stageStars';
import { Text } from '../../src/core/texts';
import { isDuelOpen, levelsOf, rateCost, refreshCost } from '../../src/pve/peakDuel/duelRules';
import { sendAttempts } from './attempts';
import { attributesOf, GOLD, LEVEL, VIP_LEVEL } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { raiseRate } from '../shop/dayReward';
import { need } from '../core/Refusal';
import { give, pay, ITEM } from '../player/rewards';
import { existingRow, numberSetting, row } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { countChallenge } from '../tasks/challengeTasks';
import { placesOfHeroes } from '../field/marchTeams';
import { openStage } from '../battle/battleSetup';
import {
  drawCards,
  rewardOfDay,
  duelsOf,
  weekStars,
  type Ladder,
  placeOf,
  opponentOf,
  duelInfo,
  sendInfo,
  awardInfo,
  type Card,
  ladderWith,
  needCard,
} from './peakDuelCards';
import './peakDuelRanking';

// The peak duels, in which one hero fights alone against another. Each day some heroes can fight (`cards`). Each hero
// has a ladder, the list of his duels, and wins the next one of it with each victory.

const DUEL = BattleType.COMBAT_TYPE_FB_DFDJ;

on('ProtoDianFeng_DianFengGetInfoReq', (_request, context) => duelInfo(context));

onBattle(DUEL, {
  /** Prepares the next duel of a hero's ladder (the list of his duels). The hero fights alone. */
  open(context, duelId) {
    const { player } = context;
    const { hero, ladder } = needCard(context, duelId);
    const wonDuels = duelsOf(context).won[hero.id] ?? 0;
    const { next: nextDuel, had: lastWon } = levelsOf(ladder, wonDuels, attributesOf(player)[LEVEL]);
    // If the player's level does not allow another duel yet, `levelsOf` repeats the last one that was won.
    need(duelId === nextDuel && nextDuel !== lastWon, Text.STAGES_BEFORE_FIRST);
    teamsOf(player)[DUEL] = placesOfHeroes([hero.uid]);
    const { heroId: opponent, power, level } = opponentOf(ladder, duelId);
    return openStage(player, DUEL, duelId, { stage: `duel${duelId}`, level, power, chief: opponent, heroes: 1 });
  },
  /**
   * Records a victory in a duel and gives its reward. Each hero can win once a day, with his card. A duel that ends
   * after midnight uses up none of the new day's cards.
   */
  end(context, { instId: duelId, stars, isOfToday }) {
    const isDefeat = !stars;
    if (isDefeat) return;
    const duels = duelsOf(context);
    // The list of a hero's duels has the id of this hero.
    const ladder = ladderWith(duelId);
    const { id: hero } = ladder;
    const cardOfHero = isOfToday ? duels.cards.find(({ heroId }) => heroId === hero) : undefined;
    const hasHeroWonToday = cardOfHero?.done;
    if (hasHeroWonToday) return;
    duels.won[hero] = (duels.won[hero] ?? 0) + 1;
    const dropStr = giveReward(context, ladder, duelId, ladder.FirstRewards);
    finishDuel(context, cardOfHero, stars);
    return { dropStr };
  },
});

const HERO_TALENT_STONE = 140_000;

/**
 * Gives soul and talent stones of the hero who has won a duel. `soulAmounts` lists the amounts of soul for all duels of
 * his ladder; the first victory brings more.
 */
function giveReward(context: Context, ladder: Ladder, duelId: number, soulAmounts: unknown): string {
  const place = placeOf(ladder, duelId);
  const soulItem = existingRow('HERO', ladder.heroID).needSoul;
  const souls = `${ITEM}:${soulItem}:${splitList(soulAmounts)[place]}`;
  const talentStones = `${ITEM}:${HERO_TALENT_STONE + ladder.heroID}:${splitList(ladder.rewards)[place]}`;
  const reward = `${souls},${talentStones}`;
  give(context, reward);
  return reward;
}

/**
 * Counts the stars of a victory. `card` is missing if it is no longer offered, for example because a new day has begun.
 */
function finishDuel(context: Context, card: Card | undefined, stars: number): void {
  const duels = duelsOf(context);
  if (card) card.done = true;
  duels.stars += stars;
  weekStars(context.player, context.now).stars += stars;
  countChallenge(context, FunctionManageIdx.INSTANCE_DFDJ);
  sendInfo(context);
  context.push('ProtoDianFeng_DianFengTodayAwardInfoReq', awardInfo(context));
}

/**
 * Wins a duel again without a battle. Counts as a victory with all stars. `onWithoutBattle` first ends the player's
 * present duel, which could otherwise be rewarded too.
 */
onWithoutBattle('ProtoDianFeng_DianFengMopUpReq', ({ heroDefId, instId: duelId }, context) => {
  const { card, hero, ladder } = needCard(context, duelId);
  const wasWon = placeOf(ladder, duelId) < (duelsOf(context).won[hero.id] ?? 0);
  need(hero.id === heroDefId && wasWon);
  const reward = giveReward(context, ladder, duelId, ladder.UsualRewards);
  finishDuel(context, card, MOST_STARS);
  return { itemInfos: reward.split(',') };
});

/** Replaces today's heroes. The first refresh is free. */
onWithoutBattle('ProtoDianFeng_DianFengRefreshReq', (_request, context) => {
  const { player, now } = context;
  need(isDuelOpen(now), Text.DUELS_REST);
  const duels = duelsOf(context);
  const vipRow = row('VIP', attributesOf(player)[VIP_LEVEL]);
  const mostRefreshes = Number(row('FB_LIST', FunctionManageIdx.INSTANCE_DFDJ)?.restTimes) + Number(vipRow?.dfCount);
  need(duels.refreshes < mostRefreshes, Text.NO_ATTEMPT_LEFT);
  const price = refreshCost(duels.refreshes);
  if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
  duels.refreshes++;
  duels.cards = drawCards(player);
  sendAttempts(context, DUEL, duels.refreshes);
  sendInfo(context);
});

// The reward of the day

on('ProtoDianFeng_DianFengTodayAwardInfoReq', (_request, context) => awardInfo(context));

/** Increases the factor of today's reward (`rate`). `rates` counts how often the player has done so. */
on('ProtoDianFeng_DianFengRateRefreshReq', (_request, context) => {
  const duels = duelsOf(context);
  raiseRate(context, duels, rateCost(duels.rates), numberSetting(Setting.DFREWARD_PER));
  context.push('ProtoDianFeng_DianFengTodayAwardInfoReq', awardInfo(context));
});

on('ProtoDianFeng_DianFengDarwTodayAwardReq', (_request, context) => {
  const duels = duelsOf(context);
  need(duels.stars && !duels.taken);
  duels.taken = true;
  give(context, rewardOfDay(duels));
  return { giftState: 1 };
});
