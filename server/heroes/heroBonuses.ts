import { type Prop, readProps, sumProps } from '../../src/core/readProps';
import { splitList } from '../../src/core/splitList';
import { TRAINING_SLOTS } from '../../src/hero/heroes/rules';
import type { Player } from '../core/Player';
import { memoize, row } from '../core/tables';
import { bonusesOf } from '../player/bonuses';
import { fatesOf, type Hero, jobSteps, unionRow } from './heroes';
import { skinOf, wornBy } from './phantoms';

// What adds to a hero's own battle attributes: his stars, training, talents, bonds, second job, phantom cards and union
// lines, and the bonuses that all heroes of a player share. Tables write bonuses as texts such as "atk_1000_50": 10
// percent more attack, and 50 in addition. `propsOf` reads them. `heroAttributes` computes the result.

/**
 * All bonuses of a hero. Callers that need several heroes compute the bonuses that they share only once
 * (`sharedBonuses`).
 */
export const allBonuses = (hero: Hero, player: Player, shared: Prop[]): Prop[][] => [
  ...earnedBonuses(hero, player),
  ...jobSteps(hero).map((step) => propsOf(step.prop)),
  ...wornBy(player, hero.uid).map((card) => propsOf(skinOf(card).prop)),
  shared,
  ...unionBonuses(hero).map(propsOf),
];

/** Bonuses of the hero's stars, training, talents and bonds with other heroes. The client computes them as well. */
export function earnedBonuses(hero: Hero, player: Player): Prop[][] {
  const template = row('HERO', hero.id);
  const earned = [propsOf(row('HEROSTAR', hero.star)?.prop), trainingBonuses(template?.job, hero)];
  // "talent:0:skill,…". These talents give a skill instead of attributes.
  const talentsWithSkill = (template?.talentSkill ?? '').split(',').map((entry) => Number(entry.split(':')[0]));
  for (let talent = 1; talent <= (hero.talents ?? 0); talent++)
    if (!talentsWithSkill.includes(talent)) earned.push(propsOf(row('HEROTALENTLV', talent)?.prop));
  for (const bond of splitList(template?.heroYuan)) {
    const level = fatesOf(player)[bond] ?? 0;
    if (!level) continue;
    const bonusesByLevel = String(row('HEROYUAN', bond)?.prop).split('|');
    earned.push(propsOf(bonusesByLevel[level - 1]));
  }
  return earned;
}

const trainingBonusesCache = new Map<string, Prop[]>();

/**
 * Bonuses of all ranks that a hero has completed, and of the slots that he has filled at his present rank. Heroes with
 * the same job, rank and training share the cached result.
 */
function trainingBonuses(job: unknown, hero: Hero): Prop[] {
  const key = [job, hero.rank, ...hero.trained].join();
  const cached = trainingBonusesCache.get(key);
  if (cached) return cached;
  const bonuses: unknown[] = [];
  for (let rank = 1; rank <= hero.rank; rank++) {
    const isCompleted = rank < hero.rank;
    const training = trainingRow(job, rank);
    for (const slot of TRAINING_SLOTS)
      if (isCompleted || hero.trained[slot - 1]) bonuses.push(training?.[`prop${slot}`]);
    if (isCompleted) bonuses.push(row('HEROUPGRADE', rank)?.prop);
  }
  const props = sumProps(bonuses.flatMap(readProps));
  trainingBonusesCache.set(key, props);
  return props;
}

/** Costs and bonuses of the training slots that a hero with this job fills at this rank. */
export const trainingRow = (job: unknown, rank: number) => row('HEROTRAIN', 1000 * Number(job) + rank);

/** Bonuses of the union lines that the player has raised. */
export const unionBonuses = ({ unions = [] }: Hero): string[] =>
  unions.flatMap(([level, step], i) => {
    const isRaised = level || step > 1;
    return isRaised ? (unionRow(i + 1, [level, step])?.prop ?? '') : [];
  });

const sharedBonusesCache = new WeakMap<Player, { text: string; props: Prop[] }>();

/** Bonuses that all heroes of a player share, parsed only once as long as they do not change. */
export function sharedBonuses(player: Player): Prop[] {
  const text = bonusesOf(player, 'heroes');
  let cached = sharedBonusesCache.get(player);
  if (cached?.text !== text) sharedBonusesCache.set(player, (cached = { text, props: sumProps(readProps(text)) }));
  return cached.props;
}

/** Reads a text of bonuses. Each text is parsed only once. */
export const propsOf = memoize<unknown, Prop[]>(readProps);
