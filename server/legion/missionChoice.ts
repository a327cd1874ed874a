import { seeded } from '../../src/core/seeded';
import { splitList } from '../../src/core/splitList';
import { citiesOf, type City, cityById, cityRow, everyCity, isNormal } from '../cities/cities';
import type { GameServer } from '../core/GameServer';
import { type Legion } from './legions';
import { type Row, table } from '../core/tables';

// Chooses the missions of a legion for a day, and the cities that they name. There are two kinds. Missions to take
// certain cities are the same for all legions. Missions to hold certain cities differ from legion to legion.

export const FOR_ALL = 1;
export const FOR_LEGION = 2;
const MISSIONS_A_DAY = 2;
/** Missions for all legions name only cities up to this `type`, because young legions cannot conquer larger cities. */
const HIGHEST_EASY_TYPE = 3;
const SMALLEST_TYPE = 1;

export interface Mission {
  /** The day times 10, plus the number of the mission on this day. */
  uid: number;
  id: number;
  /** `taken`: the legion has taken the city today. */
  cities: { id: number; taken: boolean }[];
}

const missionsOfKind = (kind: number) => [...table('FACTION_MISSION').values()].filter(({ type }) => type === kind);

/** The missions of a kind for one day. All missions take turns. */
export function rowsOf(kind: number, day: number): Row<'FACTION_MISSION'>[] {
  const all = missionsOfKind(kind);
  return Array.from({ length: MISSIONS_A_DAY }, (_, i) => all[(day * MISSIONS_A_DAY + i) % all.length]);
}

/** Chooses different cities at random. Returns their ids. */
function randomCities(cities: readonly City[], count: number, random: () => number): number[] {
  const remaining = [...cities];
  return Array.from(
    { length: Math.min(count, remaining.length) },
    () => remaining.splice(Math.floor(random() * remaining.length), 1)[0].id,
  );
}

/**
 * The cities that the legion holds, and those to which roads lead from there. A legion without cities gets the small
 * ones.
 */
function citiesAround(server: GameServer, legion: Legion): City[] {
  const heldCities = citiesOf(server, legion.uid);
  const neighbours = heldCities.flatMap(({ id }) =>
    splitList(cityRow(id).route).flatMap((to) => cityById(server, Number(to)) ?? []),
  );
  const cities = [...new Set([...heldCities, ...neighbours])].filter(({ id }) => isNormal(id));
  return cities.length ? cities : everyCity(server).filter(({ id }) => cityRow(id).cityType === SMALLEST_TYPE);
}

/** Chooses the legion's missions for a day, with the cities that they name. */
export function missionsFor(server: GameServer, legion: Legion, day: number): Mission[] {
  // The same random numbers for every legion: missions for all legions must name the same cities everywhere.
  const random = seeded(day);
  const easyCities = everyCity(server).filter(({ id }) => cityRow(id).cityType <= HIGHEST_EASY_TYPE);
  const forAll = rowsOf(FOR_ALL, day).map(({ id, cities: count }) => ({
    id,
    cities: randomCities(easyCities, count, random),
  }));
  const forLegion = rowsOf(FOR_LEGION, day).map(({ id, cities: count }) => ({
    id,
    cities: randomCities(citiesAround(server, legion), count, random),
  }));
  return [...forAll, ...forLegion].map(({ id, cities }, i) => ({
    uid: day * 10 + i,
    id,
    cities: cities.map((city) => ({ id: city, taken: false })),
  }));
}
