import { MONTH } from '../../src/shop/recharge/cardRules';
import { holdsCard, privilegeOf } from '../shop/cards';
import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { row, type Row, table } from '../core/tables';

// The player's home city: its plots with their buildings, and its technologies. Construction and research only have the
// time at which they end: `settleHome` completes them. `cityEffects` says what they add to the city and to the heroes.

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
