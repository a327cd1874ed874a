import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { TALENT_STAR, TRAINING_SLOTS, UNION_STAR } from '../../src/hero/heroes/rules';
import { firstServerLevel, shownSkillLevel, SKILL_TOP } from '../../src/hero/heroes/skillLevels';
import type { Player } from '../core/Player';
import { existingRow, memoize, row, table } from '../core/tables';
import {
  fatesOf,
  FIRST_HEROES,
  heroesOf,
  heroRows,
  newHero,
  type Hero,
  skillStars,
  HIGHEST_STAR,
} from '../heroes/heroes';
import { isOpen } from '../player/functions';
import { profileOf } from '../player/profile';
import type { Troop } from '../troops/troops';
import { FIRST_LEVEL, type Growth, HIGHEST_LEVEL } from './lordLevels';

// The heroes and troops of computer players. `grow` calls these functions when a computer player reaches a new level:
// first he gets new heroes, then all heroes and troops become as strong as his level allows.

const LEVELS_PER_HERO = 3;
/** How much later a hero comes for each point of his potential. Luck delays him by up to 1. */
const DELAY_PER_POTENTIAL = 1 / 8;

/** Adds the heroes that a player of this level has. Ordinary heroes usually come before the best ones. */
export function recruitHeroes(computerPlayer: Player, level: number, random: () => number): void {
  const heroes = heroesOf(computerPlayer);
  const ownedIds = new Set(Object.values(heroes).map(({ id }) => id));
  // Each hero draws a random number, also if the player has him: so the order is the same in each call.
  const nextHeroes = heroRows()
    .map(({ id, isShow, potential }) => ({ id, isShow, turn: random() + DELAY_PER_POTENTIAL * potential }))
    .filter(({ id, isShow }) => isShow && !ownedIds.has(id))
    .sort((a, b) => a.turn - b.turn);
  const heroCount = FIRST_HEROES.length + Math.floor((level - FIRST_LEVEL) / LEVELS_PER_HERO);
  const missingCount = Math.max(0, heroCount - ownedIds.size);
  for (const { id } of nextHeroes.slice(0, missingCount)) newHero(computerPlayer, heroes, id);
  const newestHero = Object.values(heroes).at(-1)!;
  profileOf(computerPlayer).icon = newestHero.id;
}

/** Number of a hero's union lines, and the highest level and step that computer players reach in them. */
const UNION_LINES = 4;
const HIGHEST_UNION_LEVEL = 2;
const HIGHEST_UNION_STEP = 9;

/** Sets the level, stars, rank and skills of a hero. Heroes with more potential get higher levels. */
export function raiseHero(computerPlayer: Player, hero: Hero, growth: Growth): void {
  const { potential, star: firstStar, job } = existingRow('HERO', hero.id);
  // With the best potential, which is 6, the hero reaches the player's whole level.
  const levelShare = 0.64 + 0.06 * potential;
  hero.level = Math.max(1, Math.floor(growth.trainedLevel * levelShare));
  hero.star = starsAt(firstStar, growth);

  // The highest rank has no row in `HEROTRAIN`, which ends the loop.
  const training = () => row('HEROTRAIN', 1000 * job + hero.rank);
  // A hero reaches the next rank when all four training slots are filled. The fourth needs the highest level.
  while (hero.level >= (training()?.lv4 ?? Infinity)) hero.rank++;
  hero.trained = TRAINING_SLOTS.map((slot) => Number(hero.level >= (training()?.[`lv${slot}`] ?? Infinity)));

  // Each skill needs a number of stars. The server counts five skill levels for each one that players see. The hero
  // gets the first of the five.
  const [starsForSkills, starsForStationedSkills] = skillStars(hero.id);
  const skillLevel = firstServerLevel(Math.min(SKILL_TOP, shownSkillLevel(hero.level)));
  hero.skills = hero.skills.map((_level, i) => (starsForSkills[i] <= hero.star ? skillLevel : 0));
  hero.stationed = hero.stationed.map((_level, i) => Number(starsForStationedSkills[i] <= hero.star));

  if (hero.star >= TALENT_STAR) hero.talents = talentsAt(hero.level);
  if (hero.star >= UNION_STAR && isOpen(computerPlayer, FunctionManageIdx.HERO_UNION)) {
    const unionLevel = Math.min(HIGHEST_UNION_LEVEL, hero.star - UNION_STAR);
    const step = 1 + Math.floor(HIGHEST_UNION_STEP * growth.fortune);
    hero.unions = Array.from({ length: UNION_LINES }, () => [unionLevel, step]);
  }
}

/** The number of talents that a hero of this level can have. */
const talentsAt = memoize(
  (heroLevel: number) => [...table('HEROTALENTLV').values()].filter(({ lvlimit }) => lvlimit <= heroLevel).length,
);

/** Sets the level and stars of a troop type. */
export function raiseTroop(troop: Troop, growth: Growth): void {
  troop.level = Math.max(1, Math.floor(0.9 * growth.trainedLevel));
  troop.star = starsAt(existingRow('ARMY', troop.id).initStar, growth);
}

/** The stars of a hero or troop type that begins with `firstStar`. Each new level and luck add stars. */
const starsAt = (firstStar: number, { level, fortune }: Growth): number =>
  Math.min(HIGHEST_STAR, firstStar + Math.floor((6 + 4 * fortune) * (level / HIGHEST_LEVEL) ** 1.2));

/** Activates the bonds between heroes. The hero with the fewest stars determines the level of a bond. */
export function activateBonds(computerPlayer: Player): void {
  if (!isOpen(computerPlayer, FunctionManageIdx.HERO_ENTANGLEMENT)) return;
  const stars = new Map(Object.values(heroesOf(computerPlayer)).map(({ id, star }) => [String(id), star]));
  for (const [id, { heroStr }] of table('HEROYUAN')) {
    const least = Math.min(...heroStr.split(',').map((hero) => stars.get(hero) ?? 0));
    if (least) fatesOf(computerPlayer)[id] = least;
  }
}
