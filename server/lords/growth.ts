import { DAY } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { TALENT_STAR, TRAINING_SLOTS, UNION_STAR } from '../../src/hero/heroes/rules';
import { firstServerLevel, shownSkillLevel, SKILL_TOP } from '../../src/hero/heroes/skillLevels';
import { stageId } from '../../src/worldmap/rules';
import { attributesOf, EXPERIENCE, LEVEL, PROSPERITY, TERRITORY, VIP_LEVEL } from '../player/attributes';
import { openStages } from '../campaign/campaign';
import { rankOfPlayer } from '../profile/military';
import { reputationOf } from '../profile/reputation';
import { framesOf, OWNED } from '../player/frames';
import { isOpen } from '../player/functions';
import { fatesOf, FIRST_HEROES, heroesOf, heroRows, newHero, skillStars, troopsOf, type Hero } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { officeOf } from '../cities/seats';
import { memoize, row, table } from '../core/tables';
import { setDefaultTeam } from '../heroes/teams';
import { countPower, heroesByPower } from '../heroes/heroPower';
import { equip, HIGHEST_LEVEL } from './lordEquipment';

// How computer players grow. They do not play as real players do: once a day `grow` brings each of them to the state
// that he would have if he had played since the world began: attributes, ranks, heroes, troops and equipment.
//
// Everything follows from two random numbers, which are always the same for the same player: his pace, which gives his
// level, and his fortune, which makes players of one level differently strong.

const FIRST_LEVEL = 4;
const HIGHEST_STAR = 10;
/** Days until a player who plays every day reaches the highest level. He is halfway there after a fifth of them. */
const DAYS_TO_THE_TOP = 45;
const LEVEL_EXPONENT = 0.45;
/**
 * The smallest share of a daily player's progress that a computer player makes. Most make little progress, few make all
 * of it.
 */
const MIN_PACE = 0.0008;
/** Portrait frames for reputation levels, and one for the second military rank. */
const REPUTATION_FRAMES = [1, 2, 3];
const MARSHAL_RANK_ID = 200;
const MARSHAL_FRAME = 5;
/** Keeps the seeds of computer players far apart, so that neighbours get unlike random numbers. */
const SEED_FACTOR = 7919;
/** VIP level of the luckiest computer players at the highest level. */
const HIGHEST_VIP_LEVEL = 10;
/** Levels of prosperity that a player needs for each level of his territory. */
const PROSPERITY_PER_TERRITORY_LEVEL = 2;
/** Number of a hero's union lines, and the highest level and step that computer players reach in them. */
const UNION_LINES = 4;
const HIGHEST_UNION_LEVEL = 2;
const HIGHEST_UNION_STEP = 9;
/** Computer players below this level are beginners. */
const BEGINNERS_BELOW = 12;
const LEVELS_PER_HERO = 3;
/** The number of campaign cities that are open at a level. */
const citiesAt = memoize(
  (level: number) =>
    [...table('CITY').values()].filter(({ id, openlv }) => row('FBCITY', stageId(id, 1)) && openlv < level).length,
);

/**
 * The level by which heroes and troops are strengthened. Beginners use only a random share of their level, so that new
 * players find opponents whom they can beat.
 */
const usedLevel = (level: number, fortune: number) =>
  level < BEGINNERS_BELOW ? level * fortune : Math.min(level, HIGHEST_LEVEL);

function starsAt(first: number, level: number, fortune: number): number {
  return Math.min(HIGHEST_STAR, first + Math.floor((6 + 4 * fortune) * (level / HIGHEST_LEVEL) ** 1.2));
}

/**
 * Brings a computer player to the state that he would have if he had played since the world began: level, heroes,
 * troops and equipment. The result does not depend on how often this is called.
 */
export function grow(lord: Player, openedAt: number, now: number): void {
  // The same random numbers in each call, but different ones for each computer player. The order in which they are used
  // must stay: otherwise existing computer players would change.
  const random = seeded(lord.uid * SEED_FACTOR);
  // The share of a daily player's progress that this one makes: from `MIN_PACE` to 1, mostly little.
  const pace = MIN_PACE ** random();
  const days = Math.max(0, now - openedAt) / DAY;
  // Unlike the player level, this level has no maximum. It determines stars and skills too.
  const level = Math.floor(
    FIRST_LEVEL + (HIGHEST_LEVEL - FIRST_LEVEL) * ((pace * days) / DAYS_TO_THE_TOP) ** LEVEL_EXPONENT,
  );

  const growth = lord.slice('growth', () => ({ level: 0 }));
  if (growth.level === level) return;
  growth.level = level;

  // From 0 to 1: makes computer players of the same level differently strong.
  const fortune = random();
  // Share of everything that a player can reach.
  const progress = usedLevel(level, fortune) / HIGHEST_LEVEL;

  setAttributes(lord, level, fortune, progress);
  setRanks(lord, fortune, progress);
  if (citiesAt(level)) openStages(lord, citiesAt(level), 0);
  recruit(lord, level, random);
  for (const hero of Object.values(heroesOf(lord))) raiseHero(lord, hero, level, fortune);
  activateBonds(lord);
  for (const troop of Object.values(troopsOf(lord))) {
    troop.level = Math.max(1, Math.floor(0.9 * usedLevel(level, fortune)));
    troop.star = starsAt(row('ARMY', troop.id)!.initStar, level, fortune);
  }
  if (level >= BEGINNERS_BELOW) equip(lord, level, fortune);

  const best = heroesByPower(lord);
  setDefaultTeam(lord, best);
  countPower(lord, best);
}

/**
 * Sets the level, VIP level, and the level of the home city and its territory. `progress` is the share of everything
 * that a player can reach. `fortune` (0 to 1) makes computer players of the same level differently strong.
 */
function setAttributes(computerPlayer: Player, level: number, fortune: number, progress: number): void {
  const attributes = attributesOf(computerPlayer);
  const playerLevel = Math.min(HIGHEST_LEVEL, level);
  attributes[LEVEL] = playerLevel;
  attributes[EXPERIENCE] = Math.floor((row('USERLV', playerLevel + 1)?.exp ?? 0) * fortune);
  // Only the luckier half has a VIP level: up to 0 with a fortune of 0.5, and up to the highest one with a fortune of
  // 1.
  const reachableVipLevel = Math.max(0, 2 * HIGHEST_VIP_LEVEL * fortune - HIGHEST_VIP_LEVEL);
  attributes[VIP_LEVEL] = Math.floor(progress * reachableVipLevel);
  // Every computer player has at least half of the prosperity that his level allows.
  const mostProsperity = row('USERLV', playerLevel)?.Buildingboom ?? 0;
  const prosperity = Math.max(1, Math.floor(mostProsperity * (0.5 + fortune / 2)));
  attributes[PROSPERITY] = prosperity;
  const territoryLevel = 1 + Math.floor(prosperity / PROSPERITY_PER_TERRITORY_LEVEL);
  attributes[TERRITORY] = Math.min(table('HOME_LV_UP').size, territoryLevel);
}

/** Sets the level of reputation, the military rank and the rank in the cities' offices. */
function setRanks(lord: Player, fortune: number, progress: number): void {
  Object.assign(reputationOf(lord), { level: 1 + Math.floor(9 * progress) });
  const militaryRanks = [...table('MILITARY').values()];
  if (isOpen(lord, FunctionManageIdx.MILITARY))
    rankOfPlayer(lord).id = militaryRanks[Math.floor(progress * (militaryRanks.length - 1))].id;
  const officeRanks = [...table('CITYOFFICERLEVEL').keys()];
  // High offices are rarer than high levels.
  officeOf(lord).rank = Number(officeRanks[Math.floor(progress * progress * fortune * officeRanks.length)]);
  // The ranks have earned him portrait frames, of which he wears one.
  const isMarshal = rankOfPlayer(lord).id >= MARSHAL_RANK_ID;
  const earnedIds = [...REPUTATION_FRAMES.slice(0, reputationOf(lord).level), ...(isMarshal ? [MARSHAL_FRAME] : [])];
  const frames = framesOf(lord, 0);
  for (const id of earnedIds) frames.held[id] = { state: OWNED, endTime: 0 };
  frames.worn = earnedIds[Math.floor(fortune * earnedIds.length)];
}

/** How much later a hero comes for each point of his potential. Luck delays him by up to 1. */
const DELAY_PER_POTENTIAL = 1 / 8;

/** Adds the heroes that a player of this level has. Ordinary heroes usually come before the best ones. */
function recruit(lord: Player, level: number, random: () => number): void {
  const heroes = heroesOf(lord);
  const ownedIds = new Set(Object.values(heroes).map(({ id }) => id));
  // Each hero draws a random number, also if the player has him: so the order is the same in each call.
  const nextHeroes = heroRows()
    .map(({ id, isShow, potential }) => ({ id, isShow, turn: random() + DELAY_PER_POTENTIAL * potential }))
    .filter(({ id, isShow }) => isShow && !ownedIds.has(id))
    .sort((a, b) => a.turn - b.turn);
  const heroCount = FIRST_HEROES.length + Math.floor((level - FIRST_LEVEL) / LEVELS_PER_HERO);
  const missingCount = Math.max(0, heroCount - ownedIds.size);
  for (const { id } of nextHeroes.slice(0, missingCount)) newHero(lord, heroes, id);
  const newestHero = Object.values(heroes).at(-1)!;
  profileOf(lord).icon = newestHero.id;
}

const talentsAt = memoize(
  (level: number) => [...table('HEROTALENTLV').values()].filter(({ lvlimit }) => lvlimit <= level).length,
);

/**
 * Sets the level, stars, rank and skills of a computer player's hero. Heroes with more potential get higher levels.
 * `fortune` (0 to 1) makes computer players of the same level differently strong.
 */
function raiseHero(lord: Player, hero: Hero, level: number, fortune: number): void {
  const { potential, star: firstStar, job } = row('HERO', hero.id)!;
  // With the best potential, which is 6, the hero reaches the player's whole level.
  const levelShare = 0.64 + 0.06 * potential;
  hero.level = Math.max(1, Math.floor(usedLevel(level, fortune) * levelShare));
  hero.star = starsAt(firstStar, level, fortune);

  // The highest rank has no row in `HEROTRAIN`, which ends the loop.
  const training = () => row('HEROTRAIN', 1000 * job + hero.rank);
  // A hero reaches the next rank when all four training slots are filled. The fourth needs the highest level.
  while (hero.level >= (training()?.lv4 ?? Infinity)) hero.rank++;
  hero.trained = TRAINING_SLOTS.map((slot) => Number(hero.level >= (training()?.[`lv${slot}`] ?? Infinity)));

  // Each skill needs a number of stars.
  const [starsForSkills, starsForStationedSkills] = skillStars(hero.id);
  const skillLevel = firstServerLevel(Math.min(SKILL_TOP, shownSkillLevel(hero.level)));
  hero.skills = hero.skills.map((_level, i) => (starsForSkills[i] <= hero.star ? skillLevel : 0));
  hero.stationed = hero.stationed.map((_level, i) => Number(starsForStationedSkills[i] <= hero.star));

  if (hero.star >= TALENT_STAR) hero.talents = talentsAt(hero.level);
  if (hero.star >= UNION_STAR && isOpen(lord, FunctionManageIdx.HERO_UNION)) {
    const unionLevel = Math.min(HIGHEST_UNION_LEVEL, hero.star - UNION_STAR);
    const step = 1 + Math.floor(HIGHEST_UNION_STEP * fortune);
    hero.unions = Array.from({ length: UNION_LINES }, () => [unionLevel, step]);
  }
}

/** Activates the bonds between heroes. The hero with the fewest stars determines the level of a bond. */
function activateBonds(lord: Player): void {
  if (!isOpen(lord, FunctionManageIdx.HERO_ENTANGLEMENT)) return;
  const stars = new Map(Object.values(heroesOf(lord)).map(({ id, star }) => [String(id), star]));
  for (const [id, { heroStr }] of table('HEROYUAN')) {
    const least = Math.min(...heroStr.split(',').map((hero) => stars.get(hero) ?? 0));
    if (least) fatesOf(lord)[id] = least;
  }
}
