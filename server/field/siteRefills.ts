import { HOUR, midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { seeded } from '../../src/core/seeded';
import { cellOfKey } from '../../src/fieldmap/grid';
import { ElementType } from '../../src/fieldmap/rules';
import type { GameServer } from '../core/GameServer';
import { setting } from '../core/tables';
import { isBridge } from './land';
import { FULL_HEALTH } from './March';
import { type Site, type Sites, SLICE, empty, contentsOf } from './sites';
import { type Place, randomElement, places } from './sitePlaces';

// Puts up new sites on the treasure map: resources and monsters every ten minutes, ruins only at some hours.

/**
 * Seconds after which monsters and resources come back, so that all players find some. Ruins hold gold: they come back
 * only at the hours of `FIELD_REFILLS`.
 */
const SECONDS_TO_COME_BACK = 600;

/**
 * Puts up missing sites: monsters and resources every ten minutes, ruins only at the hours of `FIELD_REFILLS`. Leaves
 * out cells where a march is or goes. Returns the keys of the changed cells.
 */
export function refillSites(server: GameServer, marchGoals: () => ReadonlySet<number>): number[] {
  const { now } = server;
  const { filled: lastTime } = server.world.look(SLICE, empty);
  const lastHourOfRuins = refillAt(now, 'last');
  const areRuinsDue = lastTime < lastHourOfRuins;
  const isRefillDue = areRuinsDue || now >= lastTime + SECONDS_TO_COME_BACK;
  if (!isRefillDue) return [];

  const sites = server.world.slice(SLICE, empty);
  const goals = marchGoals();
  const newSites: Record<string, Site> = {};
  for (const [key, place] of places()) {
    const isDue = areRuinsDue || place.kind !== ElementType.RUIN;
    const isFree = !sites.all[key] && !goals.has(key);
    if (!isDue || !isFree) continue;
    const id = randomElement(place, seeded(seedOf(key, place, lastHourOfRuins)));
    const left = place.kind === ElementType.RESOURCE ? contentsOf(id).amount : 0;
    newSites[key] = { id, left, health: FULL_HEALTH, opened: [] };
  }

  const clearedBridges = clearBridges(sites, goals);
  Object.assign(sites.all, newSites);
  sites.filled = now;
  return [...Object.keys(newSites).map(Number), ...clearedBridges];
}

/**
 * Seed for the random level and contents of a site that comes back. A monster always comes back with its old level.
 * Players beat weak monsters more often: with random levels, beginners would find fewer and fewer.
 */
const seedOf = (key: number, { kind }: Place, lastHourOfRuins: number): number =>
  kind === ElementType.MONSTER ? key : key + lastHourOfRuins;

/** Removes sites on bridges, which worlds saved by earlier versions contain. Returns the keys of their cells. */
function clearBridges({ all }: Sites, marchGoals: ReadonlySet<number>): number[] {
  const keys = Object.keys(all)
    .map(Number)
    .filter((key) => isInTheWay(key, all[key]) && !marchGoals.has(key));
  for (const key of keys) delete all[key];
  return keys;
}

/** Whether an ordinary resource, monster or ruin stands on a bridge. Worlds saved by earlier versions contain some. */
const isInTheWay = (key: number, { from, isCoffer, quarry, called, legend }: Site): boolean =>
  isBridge(cellOfKey(key)) && !(from || isCoffer || quarry || called || legend);

/** The last or next hour at which all sites come back, in server seconds; 0 if the setting has no hours. */
function refillAt(now: number, which: 'last' | 'next'): number {
  const refillHours = setting(Setting.FIELD_REFILLS).split(',').map(Number);
  // Hours are counted from today's midnight: -2 is 22:00 yesterday, 25 is 1:00 tomorrow.
  const isRefill = (hour: number) => refillHours.includes((hour + 24) % 24);
  const today = midnight(now);
  const hourNow = Math.floor((now - today) / HOUR);
  const nearestFirst = Array.from({ length: 24 }, (_, i) => (which === 'last' ? hourNow - i : hourNow + 1 + i));
  const refillHour = nearestFirst.find(isRefill);
  return refillHour === undefined ? 0 : today + refillHour * HOUR;
}

export const hoursToRefill = (now: number): number => (refillAt(now, 'next') - now) / HOUR;
