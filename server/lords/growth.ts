import { DAY } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { stageId } from '../../src/worldmap/rules';
import { attributesOf, EXPERIENCE, LEVEL, PROSPERITY, TERRITORY, VIP_LEVEL } from '../player/attributes';
import { openStages } from '../campaign/campaign';
import { rankOfPlayer } from '../profile/military';
import { reputationOf } from '../profile/reputation';
import { framesOf, OWNED } from '../player/frames';
import { isOpen } from '../player/functions';
import { heroesOf } from '../heroes/heroes';
import { troopsOf } from '../troops/troops';
import type { Player } from '../core/Player';
import { officeOf } from '../cities/seats';
// His rank decides what a post in a city pays.
import '../cities/seatPay';
import { memoize, row, table } from '../core/tables';
import { setDefaultTeam } from '../heroes/teams';
import { countPower, heroesByPower } from '../heroes/heroPower';
import { equip } from './lordEquipment';
import { HIGHEST_LEVEL, FIRST_LEVEL, type Growth } from './lordLevels';
import { activateBonds, raiseHero, raiseTroop, recruitHeroes } from './lordHeroes';

// How computer players grow. They do not play as real players do: once a day `grow` brings each of them to the state
// that he would have if he had played since the world began: attributes, ranks, heroes, troops and equipment.
//
// Everything follows from two random numbers, which are always the same for the same player: his pace, which gives his
// level, and his fortune, which makes players of one level differently strong.

/** Days until a player who plays every day reaches the highest level. He is halfway there after a fifth of them. */
const DAYS_TO_THE_TOP = 45;
const LEVEL_EXPONENT = 0.45;
/**
 * The smallest share of a daily player's progress that a computer player makes. Most make little progress, few make all
 * of it.
 */
const MIN_PACE = 0.0008;
/** Keeps the seeds of computer players far apart, so that neighbours get unlike random numbers. */
const SEED_FACTOR = 7919;
/** Computer players below this level are beginners. They have no equipment. */
const BEGINNERS_BELOW = 12;

/**
 * Brings a computer player to the state that he would have if he had played since the world began. Changes nothing if
 * he has reached no new level since the last call.
 */
export function grow(computerPlayer: Player, openedAt: number, now: number): void {
  // The same random numbers in each call, but different ones for each computer player. The order in which they are used
  // must stay: otherwise existing computer players would change.
  const random = seeded(computerPlayer.uid * SEED_FACTOR);
  // The share of a daily player's progress that this one makes: from `MIN_PACE` to 1, mostly little.
  const pace = MIN_PACE ** random();
  const days = Math.max(0, now - openedAt) / DAY;
  const level = Math.floor(
    FIRST_LEVEL + (HIGHEST_LEVEL - FIRST_LEVEL) * ((pace * days) / DAYS_TO_THE_TOP) ** LEVEL_EXPONENT,
  );

  const saved = computerPlayer.slice('growth', () => ({ level: 0 }));
  if (saved.level === level) return;
  saved.level = level;

  const fortune = random();
  const isBeginner = level < BEGINNERS_BELOW;
  const trainedLevel = isBeginner ? level * fortune : Math.min(level, HIGHEST_LEVEL);
  const growth = { level, fortune, trainedLevel };
  setAttributes(computerPlayer, growth);
  setRanks(computerPlayer, growth);
  if (citiesAt(level)) openStages(computerPlayer, citiesAt(level), 0);
  recruitHeroes(computerPlayer, level, random);
  for (const hero of Object.values(heroesOf(computerPlayer))) raiseHero(computerPlayer, hero, growth);
  activateBonds(computerPlayer);
  for (const troop of Object.values(troopsOf(computerPlayer))) raiseTroop(troop, growth);
  if (!isBeginner) equip(computerPlayer, level, fortune);

  const best = heroesByPower(computerPlayer);
  setDefaultTeam(computerPlayer, best);
  countPower(computerPlayer, best);
}

/** The number of campaign cities that are open at a level. */
const citiesAt = memoize(
  (level: number) =>
    [...table('CITY').values()].filter(({ id, openlv }) => row('FBCITY', stageId(id, 1)) && openlv < level).length,
);

/** From 0 to 1: how much of everything that players can reach this one has. */
const progressOf = ({ trainedLevel }: Growth): number => trainedLevel / HIGHEST_LEVEL;

/** VIP level of the luckiest computer players at the highest level. */
const HIGHEST_VIP_LEVEL = 10;
/** Levels of prosperity that a player needs for each level of his territory. */
const PROSPERITY_PER_TERRITORY_LEVEL = 2;

/** Sets the player's level, his VIP level, and the levels of his home city and its territory. */
function setAttributes(computerPlayer: Player, growth: Growth): void {
  const { level, fortune } = growth;
  const attributes = attributesOf(computerPlayer);
  const playerLevel = Math.min(HIGHEST_LEVEL, level);
  attributes[LEVEL] = playerLevel;
  attributes[EXPERIENCE] = Math.floor((row('USERLV', playerLevel + 1)?.exp ?? 0) * fortune);
  // Only the luckier half has a VIP level: up to 0 with a fortune of 0.5, and up to the highest one with a fortune of
  // 1.
  const reachableVipLevel = Math.max(0, 2 * HIGHEST_VIP_LEVEL * fortune - HIGHEST_VIP_LEVEL);
  attributes[VIP_LEVEL] = Math.floor(progressOf(growth) * reachableVipLevel);
  // Every computer player has at least half of the prosperity that his level allows.
  const mostProsperity = row('USERLV', playerLevel)?.Buildingboom ?? 0;
  const prosperity = Math.max(1, Math.floor(mostProsperity * (0.5 + fortune / 2)));
  attributes[PROSPERITY] = prosperity;
  const territoryLevel = 1 + Math.floor(prosperity / PROSPERITY_PER_TERRITORY_LEVEL);
  attributes[TERRITORY] = Math.min(table('HOME_LV_UP').size, territoryLevel);
}

/** Portrait frames for reputation levels, and one for the second military rank. */
const REPUTATION_FRAMES = [1, 2, 3];
const MARSHAL_RANK_ID = 200;
const MARSHAL_FRAME = 5;

/** Sets the level of reputation, the military rank, the rank in the cities' offices, and the portrait frame. */
function setRanks(computerPlayer: Player, growth: Growth): void {
  const { fortune } = growth;
  const progress = progressOf(growth);
  Object.assign(reputationOf(computerPlayer), { level: 1 + Math.floor(9 * progress) });
  const militaryRanks = [...table('MILITARY').values()];
  if (isOpen(computerPlayer, FunctionManageIdx.MILITARY))
    rankOfPlayer(computerPlayer).id = militaryRanks[Math.floor(progress * (militaryRanks.length - 1))].id;
  const officeRanks = [...table('CITYOFFICERLEVEL').keys()];
  // High offices are rarer than high levels.
  officeOf(computerPlayer).rank = Number(officeRanks[Math.floor(progress * progress * fortune * officeRanks.length)]);

  // The ranks have earned him portrait frames, of which he wears one.
  const isMarshal = rankOfPlayer(computerPlayer).id >= MARSHAL_RANK_ID;
  const earnedIds = [
    ...REPUTATION_FRAMES.slice(0, reputationOf(computerPlayer).level),
    ...(isMarshal ? [MARSHAL_FRAME] : []),
  ];
  const frames = framesOf(computerPlayer, 0);
  for (const id of earnedIds) frames.held[id] = { state: OWNED, endTime: 0 };
  frames.worn = earnedIds[Math.floor(fortune * earnedIds.length)];
}
