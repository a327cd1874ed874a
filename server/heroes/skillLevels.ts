import { payableSteps } from '../../src/core/payableSteps';
import { Text } from '../../src/core/texts';
import {
  firstServerLevel,
  shownSkillLevel,
  SKILL_TOP,
  skillPrice,
  skillSteps,
} from '../../src/hero/heroes/skillLevels';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { qualityOf, type Hero } from './heroes';
import type { Player } from '../core/Player';
import { learnsByTraining } from '../player/profile';
import { need } from '../core/Refusal';
import { ITEM, countInBag, pay, parseRewards } from '../player/rewards';
import { row, table } from '../core/tables';
import { heroOf } from './heroUpdates';
import { columnText } from '../../src/core/columnText';

// The levels of a hero's skills, and what they cost.

const AS_MANY_SKILL_LEVELS_AS_POSSIBLE = 2;

/** Raises one skill by one level, or as far as the player can pay. */
on('ProtoHero_HeroUpSkillReq', ({ heroUid, site, mode }, context) => {
  const hero = heroOf(context.player, heroUid);
  raiseSkills(context, hero, [site - 1], mode === AS_MANY_SKILL_LEVELS_AS_POSSIBLE ? Infinity : 1);
  return { heroUid, site, lv: hero.skills[site - 1] };
});

on('ProtoHero_HeroOneKeyUpSkillReq', ({ heroUid }, context) => {
  const hero = heroOf(context.player, heroUid);
  return { heroUid, lvMap: raiseSkills(context, hero, [...hero.skills.keys()]) };
});

/**
 * Raises the skills in these places one after another, by up to `mostLevels` each, as far as the player can pay.
 * Returns their new levels by place. There, places are counted from 1.
 */
function raiseSkills(
  context: Context,
  hero: Hero,
  places: readonly number[],
  mostLevels = Infinity,
): Record<string, number> {
  const { player } = context;
  const stepsBySkill = places.map((place) => nextSkillLevels(player, hero, place).slice(0, mostLevels));
  need(stepsBySkill.flat().length, Text.HERO_LEVEL_FIRST);
  const steps = payableSteps(stepsBySkill, (id) => countInBag(player, id));
  need(steps.length, Text.NOT_ENOUGH);
  // When the hero is reset to level 1, the player gets back what the skills have cost.
  const paid = paidForSkills(hero);
  for (const { cost } of steps) addPaid(paid, cost);
  pay(context, steps.map(({ cost }) => cost).join(','));
  for (const { place, level } of steps) hero.skills[place] = level;
  return Object.fromEntries(steps.map(({ place, level }) => [place + 1, level]));
}

/** The next levels of the skill in this place that the hero's own level allows, with their costs. */
function nextSkillLevels(player: Player, hero: Hero, place: number) {
  // The server divides each level that players see (`shownLevel`) into five smaller ones.
  const steps = skillSteps(hero.skills[place], hero.level, (shownLevel, serverLevel) =>
    stepCost(player, hero, shownLevel, serverLevel),
  );
  return steps.map((step) => ({ ...step, place }));
}

// Costs

/**
 * Cost of raising a skill to the level `shown`. If heroes learn by training, it is a single price of the table, not a
 * sum.
 */
const stepCost = (player: Player, hero: Hero, shown: number, counted: number): string =>
  learnsByTraining(player)
    ? priceAt(hero, Math.min(firstServerLevel(shown), SKILL_TOP))
    : skillCost(hero, shown, counted);

/**
 * Cost of raising a skill to the level `shown`, which players see. The server divides each such level into five smaller
 * ones: `counted` is the present one.
 */
function skillCost(hero: Hero, shown: number, counted: number): string {
  const { item, count } = skillPrice(shown, counted, (level) => priceAt(hero, Math.min(level, table('HEROLV').size)));
  return `${ITEM}:${item}:${count}`;
}

const priceAt = (hero: Hero, level: number): string => columnText(row('SKILLLV', level), `cost${qualityOf(hero)}`);

/**
 * Items spent on a hero's skills. Worlds of older versions have not saved them, so they are computed from the present
 * prices.
 */
export function paidForSkills(hero: Hero): Record<number, number> {
  if (hero.paidForSkills) return hero.paidForSkills;
  const paid: Record<number, number> = (hero.paidForSkills = {});
  for (const counted of hero.skills)
    for (let shown = 2; shown <= shownSkillLevel(counted); shown++)
      addPaid(paid, skillCost(hero, shown, firstServerLevel(shown - 1)));
  return paid;
}

function addPaid(paid: Record<number, number>, cost: string): void {
  for (const { id, count } of parseRewards(cost)) paid[id] = (paid[id] ?? 0) + count;
}
