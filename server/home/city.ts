import { MONTH } from '../../src/shop/cardRules';
import { readProps } from '../../src/core/readProps';
import { splitList } from '../../src/core/splitList';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { rootOf } from '../../src/home/techRules';
import { attributesOf, changeAttributes, VIP_LEVEL } from '../player/attributes';
import { bonusesOf } from '../player/bonuses';
import { holdsCard, privilegeOf } from '../shop/cards';
import type { Context } from '../core/Context';
import { sendHeroProps } from '../heroes/heroRequests';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { row, type Row, table } from '../core/tables';

// The player's home city: its plots with their buildings, its technologies, and what both of them add to his city and
// his heroes. Construction and research only have the time at which they end. `settleHome` completes those that are
// due. It runs before the city is read or changed, so what happened while the player was away comes about when he
// returns.

const PROSPERITY_POINTS = 20151;
/** The tables state production per 100 seconds. */
const SECONDS_PER_PRODUCTION = 100;
const SHARE_SUFFIX = 'Per';

/** What a building or a technology strengthens: the city or the heroes. */
export enum Effect {
  CITY = 1,
  HEROES = 2,
}

/** A plot of the home city with its building. */
export interface Land {
  /** Id of the building. */
  build: number;
  /** 0 while the first level is being built. */
  level: number;
  /** Server time at which construction ends, 0 if nothing is being built. */
  end: number;
  /** Number of the queue in which the next level is being built, 0 for none. */
  queue: number;
  /** Server time of the last harvest, or when the building was completed. */
  harvested: number;
}

/** A technology. `end` and `queue` have the same meaning as those of `Land`. */
export interface Research {
  level: number;
  end: number;
  queue: number;
}

/** Buildings of a new player, by plot. */
const FIRST_BUILDINGS: Record<number, number> = { 1: 1, 2: 2, 3: 3, 4: 4, 10: 10, 12: 12, 23: 14 };

/** The plots of the player's home city that have a building, by their numbers. A new player begins with a few. */
export function landsOf(player: Player): Record<string, Land> {
  return player.slice('manor', ({ record }) =>
    Object.fromEntries(
      Object.entries(FIRST_BUILDINGS).map(([land, build]) => [
        land,
        { build, level: 1, end: 0, queue: 0, harvested: record.created },
      ]),
    ),
  );
}

/**
 * Highest prosperity of the buildings that were pulled down on each plot. The player keeps it, so a new building there
 * adds only what exceeds it.
 */
const razedProsperityOf = (player: Player): Record<string, number> => player.slice('razed', () => ({}));

/** Prosperity of a building: the sum of all its levels. */
function prosperityOf({ build, level: highest }: Land): number {
  let sum = 0;
  for (let level = 1; level <= highest; level++) sum += buildingLevel(build, level)?.boom ?? 0;
  return sum;
}

/** What the present level of a plot has added to the player's prosperity. */
export function prosperityGained(player: Player, id: number | string): number {
  const land = landsOf(player)[id];
  const previousProsperity = Math.max(
    prosperityOf({ ...land, level: land.level - 1 }),
    razedProsperityOf(player)[id] ?? 0,
  );
  return Math.max(0, prosperityOf(land) - previousProsperity);
}

export function hasBuilding(player: Player, build: number, level: number): boolean {
  return Object.values(landsOf(player)).some((land) => land.build === build && land.level >= level);
}

/** Removes the building from a plot. The player keeps its prosperity. */
export function pullDown(player: Player, id: number): void {
  const lands = landsOf(player);
  razedProsperityOf(player)[id] = Math.max(razedProsperityOf(player)[id] ?? 0, prosperityOf(lands[id]));
  delete lands[id];
}

export const researchOf = (player: Player): Record<string, Research> => player.slice('research', () => ({}));

const findBuildingLevel = finderOf('BUILD_LEVEL', ({ bid, lv }) => `${bid}:${lv}`);
const findTechLevel = finderOf('TECH_PROGRESS', ({ parent, lv }) => `${parent}:${lv}`);

/** Table row of a building's level, with its cost, duration and effects. */
export const buildingLevel = (build: number, level: number) => findBuildingLevel(`${build}:${level}`);
/** Table row of a technology's level, with its cost, duration and effects. */
export const techLevel = (tech: number | string, level: number) => findTechLevel(`${tech}:${level}`);

/** Returns a function that finds the rows of a table by the keys of `keyOf`. The first search reads the table. */
function finderOf<T extends 'BUILD_LEVEL' | 'TECH_PROGRESS'>(name: T, keyOf: (entry: Row<T>) => string) {
  let rows: Map<string, Row<T>> | undefined;
  return (key: string): Row<T> | undefined => {
    rows ??= new Map([...table(name).values()].map((entry) => [keyOf(entry), entry]));
    return rows.get(key);
  };
}

/**
 * A player and a time. The time may be in the past: construction that was completed while he was offline depends on the
 * bonuses that he had then.
 */
export type Moment = Pick<Context, 'player' | 'now'>;

/** A month card or the bought privilege opens a second queue for building and for research. */
export function queueCount({ player, now }: Moment): number {
  return holdsCard(player, now, MONTH) || now < (privilegeOf(player).bought ?? 0) ? 2 : 1;
}

/** The first queue in which nothing is being built or researched; 0 if all are busy. */
export function idleQueue(moment: Moment, works: Record<string, { end: number; queue: number }>): number {
  const busyQueues = Object.values(works).flatMap(({ end, queue }) => (end ? [queue] : []));
  const queues = Array.from({ length: queueCount(moment) }, (_, i) => i + 1);
  return queues.find((queue) => !busyQueues.includes(queue)) ?? 0;
}

/**
 * Whether the player has completed a research step: a technology has reached a certain level. Step 0 requires nothing.
 */
export function hasResearched(player: Player, step: number): boolean {
  const needed = row('TECH_PROGRESS', step);
  return !needed || (researchOf(player)[needed.parent]?.level ?? 0) >= needed.lv;
}

type Built = (context: Context, at: number, land: Land) => void;
const builtHooks: Built[] = [];

/** Runs when a building is completed. `at` is the time of completion, which may be long ago. */
export const onBuilt = (then: Built): void => void builtHooks.push(then);

/** The building that was completed first, among those that `settleHome` must still complete. */
const nextDue = (lands: Record<string, Land>, now: number) =>
  Object.entries(lands)
    .filter(([, { end }]) => end && end <= now)
    .sort(([, a], [, b]) => a.end - b.end)[0];

/** Completes research that is due. Returns the prosperity gained by each technology. */
function endResearch(player: Player, now: number): number[] {
  const due = Object.entries(researchOf(player)).filter(([, { end }]) => end && end <= now);
  return due.map(([id, tech]) => {
    Object.assign(tech, { level: tech.level + 1, end: 0, queue: 0 });
    return techLevel(id, tech.level)?.boom ?? 0;
  });
}

/**
 * Completes all buildings and research that are due, and sends what has changed. Runs before the home city is read or
 * changed. Nothing else completes them, and the player may have been away for days.
 */
export function settleHome(context: Context): void {
  const { player } = context;
  const now = Math.floor(context.now);
  /** Prosperity gained by each building and technology that is completed now. */
  const gains: number[] = [];
  const lands = landsOf(player);

  // A hook may begin the next construction, which may be due as well.
  for (let due = nextDue(lands, now); due; due = nextDue(lands, now)) {
    const [id, land] = due;
    const completedAt = land.end;
    // Research that was completed earlier shortens the construction that follows.
    gains.push(...endResearch(player, completedAt));
    // A new building, which was never harvested, begins to produce now.
    const harvested = land.harvested || completedAt;
    Object.assign(land, { level: land.level + 1, end: 0, queue: 0, harvested });
    gains.push(prosperityGained(player, id));
    for (const runHook of builtHooks) runHook(context, completedAt, land);
  }

  gains.push(...endResearch(player, now));
  const isNothingCompleted = !gains.length;
  if (isNothingCompleted) return;

  const prosperity = gains.reduce((total, gain) => total + gain, 0);
  if (prosperity) changeAttributes(context, { [PROSPERITY_POINTS]: prosperity });
  sendEffects(context);
}

/**
 * Sends the city's totals and the attributes of all heroes, after the level of a building or technology has changed.
 */
export function sendEffects(context: Context): void {
  context.push('ProtoPropertyS_PropertySUpdateReq', { propertySInfo: citySums(context.player) });
  const heroes = Object.values(heroesOf(context.player));
  if (heroes.length) sendHeroProps(context, heroes);
}

// Effects of the levels of buildings and technologies

/** The attribute texts of one kind in "kind:attribute,…". */
function effects(text: string | undefined, kind: Effect): string[] {
  return splitList(text).flatMap((entry) => {
    const colon = entry.indexOf(':');
    return Number(entry.slice(0, colon)) === kind ? [entry.slice(colon + 1)] : [];
  });
}

const effectsOfLand = ({ build, level }: Land, kind: Effect) => effects(buildingLevel(build, level)?.param, kind);
const effectsOfTech = (id: string, { level }: Research, kind: Effect) => effects(techLevel(id, level)?.techParam, kind);

/** Attribute texts of one kind, from all buildings and technologies. */
export function cityEffects(player: Player, kind: Effect): string[] {
  return [
    ...Object.values(landsOf(player)).flatMap((land) => effectsOfLand(land, kind)),
    ...Object.entries(researchOf(player)).flatMap(([id, tech]) => effectsOfTech(id, tech, kind)),
  ];
}

/** Sums of attribute texts. Relative bonuses have keys of their own, with `SHARE_SUFFIX`, in ten-thousandths. */
function sumsOf(texts: string[]): Record<string, number> {
  const sums: Record<string, number> = {};
  for (const { key, share, flat } of readProps(texts.join(','))) {
    if (flat) sums[key] = (sums[key] ?? 0) + flat;
    if (share) sums[key + SHARE_SUFFIX] = (sums[key + SHARE_SUFFIX] ?? 0) + share;
  }
  return sums;
}

const isProduction = (key: string) => /^m(food|money|wood|stone|iron|silver|gold)$/.test(key);
const withBonus = (flat: number, share = 0) => (flat * (10000 + share)) / 10000;

/** Teams that every player may send to the field map. */
const FIRST_TEAMS = 2;

/** Totals of the city's attributes, such as the number of teams and the production per second. */
export function cityTotals(player: Player): Record<string, number> {
  const sums = sumsOf([...cityEffects(player, Effect.CITY), bonusesOf(player, 'city')].filter(Boolean));
  const teamsOfVip = row('VIP', attributesOf(player)[VIP_LEVEL])?.battleteam ? 1 : 0;
  const { PROPENTY_S_TYPE_UNIT: TEAMS } = GameDataConfig;
  sums[TEAMS] = FIRST_TEAMS + teamsOfVip + (sums[TEAMS] ?? 0);
  for (const key of Object.keys(sums))
    if (isProduction(key)) sums[key] = withBonus(sums[key], sums[key + SHARE_SUFFIX]) / SECONDS_PER_PRODUCTION;
  return sums;
}

/** Production of one plot per second. */
export function productionOf(player: Player, land: Land): number {
  const totals = cityTotals(player);
  return readProps(effectsOfLand(land, Effect.CITY).join(',')).reduce(
    (sum, { key, flat }) =>
      sum + (isProduction(key) ? withBonus(flat, totals[key + SHARE_SUFFIX]) / SECONDS_PER_PRODUCTION : 0),
    0,
  );
}

/** Seconds that something takes with the player's speed bonuses: "bt" are those for building, "rt" for research. */
function durationOf(player: Player, bonus: 'bt' | 'rt', seconds: number, totals = cityTotals(player)): number {
  return Math.ceil((seconds * 10000) / (10000 + (totals[bonus + SHARE_SUFFIX] ?? 0)));
}
/** Seconds for a construction that takes `seconds` without the player's speed bonuses. */
export const secondsToBuild = (player: Player, seconds: number, totals?: Record<string, number>): number =>
  durationOf(player, 'bt', seconds, totals);
/** Seconds for research that takes `seconds` without the player's speed bonuses. */
export const secondsToResearch = (player: Player, seconds: number, totals?: Record<string, number>): number =>
  durationOf(player, 'rt', seconds, totals);

/** The technologies that `isWanted` selects, with their levels and effects, for the client. */
export function techSums(player: Player, isWanted: (id: number) => boolean = () => true) {
  const totals = cityTotals(player);
  const research = researchOf(player);
  // The table also has a row for each tree of technologies.
  const technologies = [...table('TECH_TREE').values()].filter(({ root: isTree, id }) => !isTree && isWanted(id));
  return technologies.map(({ id }) => {
    const level = research[id]?.level ?? 0;
    const techAttr = sumsOf(
      [Effect.CITY, Effect.HEROES].flatMap((kind) => effects(techLevel(id, level)?.techParam, kind)),
    );
    const nextLevel = techLevel(id, level + 1);
    // The client finds the seconds for the next level among the effects.
    if (nextLevel) techAttr.conrt = secondsToResearch(player, nextLevel.costTime, totals);
    return { techId: id, techTreeId: rootOf(id), techLv: level, techAttr: toBigInts(techAttr) };
  });
}

const toBigInts = (sums: Record<string, number>) =>
  Object.fromEntries(Object.entries(sums).map(([key, value]) => [key, BigInt(Math.round(value))]));

/** The city's totals and technologies, and how long it takes to raise each building or to put up a new one. */
export function citySums(player: Player) {
  const totals = cityTotals(player);
  // `conbt` has the seconds for the construction. Buildings of the highest level have none.
  const timeForLevel = (building: number, level: number) => {
    const levelRow = buildingLevel(building, level);
    return levelRow ? { conbt: BigInt(secondsToBuild(player, levelRow.time, totals)) } : {};
  };
  const builtLands = Object.entries(landsOf(player));
  return {
    totalAttr: totals,
    techAttr: techSums(player),
    buildAttr: builtLands.map(([id, { build: building, level }]) => ({
      manorId: Number(id),
      buildAttr: timeForLevel(building, level + 1),
    })),
    createBuildAttr: [...table('BUILD').values()].map(({ id }) => ({ buildId: id, buildAttr: timeForLevel(id, 1) })),
  };
}
