import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf, countUpTo } from '../core/daily';
import { stagesWith } from '../campaign/campaign';
import { on } from '../core/handlers';
import { highestRank, type Hero } from './heroes';
import { openReachedSkills } from './heroSkills';
import { learnsByTraining } from '../player/profile';
import { need } from '../core/Refusal';
import { canPay, give, ITEM, countInBag, pay, parseRewards } from '../player/rewards';
import { numberSetting, row } from '../core/tables';
import { trainingRow } from './heroBonuses';
import { heroOf, sendHeroProps } from './heroUpdates';
import { NO_SKILL, skillsOpenedAt } from './heroStars';
import { columnText } from '../../src/core/columnText';

// Training and ranks. A hero who has filled all training slots can reach the next rank.

// Training

on('ProtoHero_HeroTrainReq', ({ heroUid, site }, context) => {
  const hero = heroOf(context.player, heroUid);
  train(context, hero, [site]);
  return { heroUid, slots: slotsOf(hero) };
});

on('ProtoHero_HeroOneKeyTrainReq', ({ heroUid }, context) => {
  const hero = heroOf(context.player, heroUid);
  train(context, hero, [1, 2, 3, 4]);
  return { heroUid, slots: slotsOf(hero) };
});

/**
 * Fills these training slots of the hero with items, as far as the player can pay and the hero's level allows it. When
 * all four slots are filled, the hero can reach the next rank.
 */
function train(context: Context, hero: Hero, slots: readonly number[]): void {
  need(hero.rank < highestRank(), Text.HIGHEST_LEVEL);
  const training = currentTraining(hero);
  const openSlots = slots.filter((slot) => {
    const isFilled = !!hero.trained[slot - 1];
    return !isFilled && hero.level >= Number(columnText(training, `lv${slot}`));
  });
  need(openSlots.length, Text.HERO_LEVEL_FIRST);
  let newlyFilled = 0;
  for (const slot of openSlots) {
    const cost = columnText(training, `item${slot}`);
    if (!canPay(context.player, cost)) continue;
    pay(context, cost);
    hero.trained[slot - 1] = 1;
    newlyFilled++;
  }
  need(newlyFilled, Text.NOT_ENOUGH);
  sendHeroProps(context, [hero]);
}

const currentTraining = ({ id, rank }: Hero) => trainingRow(row('HERO', id)?.job, rank);

function slotsOf(hero: Hero) {
  const [equ1Valid, equ2Valid, equ3Valid, equ4Valid] = hero.trained;
  return { equ1Valid, equ2Valid, equ3Valid, equ4Valid };
}

/**
 * Buys for gold the items that a training slot still needs. The price is that of the stage sweeps that would drop these
 * items.
 */
on('ProtoHero_BuyHeroTrainReq', ({ heroUid, site, instId }, context) => {
  const { player, now } = context;
  const hero = heroOf(player, heroUid);
  const [neededItem] = parseRewards(columnText(currentTraining(hero), `item${site}`));
  const missing = neededItem ? neededItem.count - countInBag(player, neededItem.id) : 0;
  need(missing > 0);
  const [stage] = stagesWith(player, neededItem.id);
  // Refuses if the player saw the price of another stage.
  need(stage?.id === instId);
  const mostPurchases = Number(row('VIP', attributesOf(player)[VIP_LEVEL])?.buyHeroTrain);
  need(countUpTo(dailyCountsOf(player, now), 'trainingItems', mostPurchases), Text.NO_PURCHASE_LEFT);
  const sweeps = Math.ceil(missing / stage.drops);
  pay(context, `${ITEM}:${GOLD}:${Math.ceil(sweeps * numberSetting(Setting.GOLD_PER_SWEEP))}`);
  give(context, `${ITEM}:${neededItem.id}:${missing}`);
});

// Ranks

/** Raises a hero who has filled all training slots to the next rank, where the slots are empty again. */
on('ProtoHero_HeroUpRankReq', ({ heroUid }, context) => {
  const hero = heroOf(context.player, heroUid);
  need(hero.rank < highestRank(), Text.HIGHEST_LEVEL);
  need(hero.trained.every(Boolean));
  pay(context, row('HEROUPGRADE', hero.rank + 1)?.cost ?? '');
  hero.rank++;
  hero.trained = [0, 0, 0, 0];
  const openedSkills = learnsByTraining(context.player) ? skillsOpenedAt(hero, hero.rank) : NO_SKILL;
  openReachedSkills(context.player, hero);
  sendHeroProps(context, [hero]);
  return { ...openedSkills, upRankCount: dailyCountsOf(context.player, context.now).trainingItems };
});
