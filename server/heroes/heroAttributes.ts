import { GameDataConfig } from '../../src/core/GameDataConfig';
import { attributeHelps } from '../../src/core/attributeScope';
import { type Prop, readProps, sumProps } from '../../src/core/readProps';
import { splitList } from '../../src/core/splitList';
import { fieldValues, INBORN, stationedBonus, TRAINING_SLOTS } from '../../src/hero/heroes/rules';
import { bonusesOf, onBonus } from '../player/bonuses';
import { skinOf, wornBy } from './phantoms';
import type { Player } from '../core/Player';
import { memoize, row } from '../core/tables';
import { supportOfHero, troopAttributes, type Troop } from '../troops/troops';
import {
  type Hero,
  valueRowOf,
  troopsOf,
  jobSteps,
  fatesOf,
  unionRow,
  skillIds,
  SkillKind,
  heroesOf,
  troopUid,
} from './heroes';

// The attributes of heroes. A hero's level and his template give him his own values; stars, training, talents, bonds,
// unions, his second job, phantom cards and the player's other progress add bonuses (`propsGiven`). A bonus is a text
// such as "atk_1000_50": 10 percent more attack, and 50 in addition.
//
// Outside battles a hero has other attributes, such as his marching speed (`stationedAttributes`). `heroPower` computes
// the power of heroes and teams.

/** Bonuses for the city in ten-thousandths: production, building speed and research speed. */
export const CITY_ATTRIBUTES = ['mfood', 'mmoney', 'mwood', 'mstone', 'miron', 'bt', 'rt'];
export const percentageKey = (name: string) => name + GameDataConfig.PROPERTY_VALUE_TYPE_PERCENTAGE;

export type Values = Record<string, number>;

// Attributes in battle

/** Battle attributes of a hero with all bonuses. */
export const heroAttributes = (hero: Hero, player: Player, common?: Prop[]): Values =>
  strengthOf(hero, player, common).values;

/**
 * Battle attributes of a hero with all bonuses: (own value + fixed bonuses) × (1 + relative bonuses). Also returns the
 * sums of the relative bonuses, 0.1 for 10 percent.
 */
export function strengthOf(
  hero: Hero,
  player: Player,
  common = commonProps(player),
): { values: Values; relativeBonuses: Values } {
  // Attributes that every hero has, replaced by those of his template and increased by his level.
  const values: Values = { ...INBORN };
  for (const { key, flat } of propsOf(valueRowOf(hero)?.prop)) values[key] = flat;
  const level = row('HEROLV', hero.level);
  for (const name of ['atk', 'def', 'maxhp'] as const) values[name] = (values[name] ?? 0) + (level?.[name] ?? 0);

  const relativeBonuses: Values = {};
  const template = row('HERO', hero.id);
  for (const { key, share: per10000, flat: fixedBonus, kind } of propsGiven(hero, player, common).flat()) {
    // Some bonuses only help heroes of another job, country or sex.
    if (!template || !attributeHelps(kind, template)) continue;
    values[key] = (values[key] ?? 0) + fixedBonus;
    relativeBonuses[key] = (relativeBonuses[key] ?? 0) + per10000 / 10000;
  }
  const bonusesOfTroop = hero.troop ? supportOfHero(troopsOf(player)[hero.troop], hero.id) : {};
  for (const [name, bonus] of Object.entries(bonusesOfTroop))
    relativeBonuses[name] = (relativeBonuses[name] ?? 0) + bonus;

  for (const [name, bonus] of Object.entries(relativeBonuses)) values[name] *= 1 + bonus;
  for (const name of Object.keys(values)) values[name] = Math.floor(values[name]);
  return { values, relativeBonuses };
}

/** All bonuses of a hero: his own and those that the player's heroes share. */
const propsGiven = (hero: Hero, player: Player, common: Prop[]): Prop[][] => [
  ...propsEarned(hero, player),
  ...jobSteps(hero).map((step) => propsOf(step.prop)),
  ...wornBy(player, hero.uid).map((card) => propsOf(skinOf(card).prop)),
  common,
  ...unionProps(hero).map(propsOf),
];

/** Bonuses of the hero's stars, training, talents and bonds with other heroes. The client computes them as well. */
export function propsEarned(hero: Hero, player: Player): Prop[][] {
  const template = row('HERO', hero.id);
  const earned = [propsOf(row('HEROSTAR', hero.star)?.prop), trainingProps(template?.job, hero)];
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

/** Costs and bonuses of the training slots that a hero with this job fills at this rank. */
export const trainingRow = (job: unknown, rank: number) => row('HEROTRAIN', 1000 * Number(job) + rank);

const trainingPropsCache = new Map<string, Prop[]>();

/**
 * Bonuses of all ranks that a hero has completed, and of the slots that he has filled at his present rank. Heroes with
 * the same job, rank and training share the cached result.
 */
function trainingProps(job: unknown, hero: Hero): Prop[] {
  const key = [job, hero.rank, ...hero.trained].join();
  const cached = trainingPropsCache.get(key);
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
  trainingPropsCache.set(key, props);
  return props;
}

const propsOf = memoize<unknown, Prop[]>(readProps);

const commonPropsCache = new WeakMap<Player, { text: string; props: Prop[] }>();

/** Bonuses that all heroes of a player share, parsed only once as long as they do not change. */
export function commonProps(player: Player): Prop[] {
  const text = bonusesOf(player, 'heroes');
  let cached = commonPropsCache.get(player);
  if (cached?.text !== text) commonPropsCache.set(player, (cached = { text, props: sumProps(readProps(text)) }));
  return cached.props;
}

/** Bonuses of the union lines that the player has raised. */
export const unionProps = ({ unions = [] }: Hero): string[] =>
  unions.flatMap(([level, step], i) => {
    const isRaised = level || step > 1;
    return isRaised ? (unionRow(i + 1, [level, step])?.prop ?? '') : [];
  });

// Attributes outside battles

/** What the hero does outside battles: marching and gathering on the field map, and strengthening the city. */
export function stationedAttributes(hero: Hero): Record<string, number> {
  const values = fieldValues(valueRowOf(hero) ?? { inte: 0, cmd: 0 }, hero.level);
  for (const [name, value] of stationedSkills(hero)) {
    const key = CITY_ATTRIBUTES.includes(name) ? percentageKey(name) : name;
    values[key] = (values[key] ?? 0) + value;
  }
  return values;
}

/** Bonuses of the stationed skills that the hero has learned. */
const stationedSkills = (hero: Hero): [name: string, value: number][] =>
  skillIds(hero, SkillKind.STATIONED).flatMap((id, i) =>
    hero.stationed[i] > 0 ? Object.entries(stationedBonus(row('SKILLS', id)?.prop)) : [],
  );

onBonus('city', (player) =>
  Object.values(heroesOf(player))
    .flatMap(stationedSkills)
    .filter(([name]) => CITY_ATTRIBUTES.includes(name))
    .map(([name, share]) => `${name}_${share}_0`)
    .join(),
);

/** Attributes of a troop type with its phantom cards and the bonuses of all troops. */
export function troopValues(
  player: Player,
  troop: Troop,
  bonus = bonusesOf(player, 'troops'),
): Readonly<Record<string, number>> {
  const phantoms = wornBy(player, troopUid(player, troop.id)).map((card) => skinOf(card).prop);
  return troopAttributes(troop, [bonus, ...phantoms].filter(Boolean).join(','));
}
