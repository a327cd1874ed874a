export { CitySize, CityState, Side, WarType } from '../core/cityKinds';
import { DAY, HOUR } from '../core/day';
import { splitPlaces } from '../core/splitList';

// Rules for the cities that legions fight for; client and server share them.

/** Uid of the NPC legion, as the owner of a city. */
export const NPC_LEGION = 1;
/**
 * Grade of the capitals, the highest grade in the campaign. Cities of higher grades are side cities. They can only be
 * attacked in crusades: wars that a legion plans for a certain hour.
 */
export const HIGHEST_GRADE = 5;
/** Legions must declare war before they attack a city of this grade or above. */
export const DECLARED_FROM = 3;
/** Grade of the capitals, which legions never fight for. */
export const CAPITAL = 5;

export enum Truce {
  /** No city can be attacked. */
  ACTIVE,
  NONE,
  /** A truce begins soon: war can no longer be declared. */
  NEAR,
}

/** About which truces a function that returns a truce also shows a message. */
export enum TruceMessages {
  NONE,
  ACTIVE,
  ACTIVE_AND_NEAR,
}

/**
 * Daily truce from hour `begin` to hour `end` of the next day; 0 and 0 means none. `notice`: seconds before the truce in
 * which it is `NEAR`.
 */
export function truceAt(hours: number, minutes: number, begin: number, end: number, notice: number): Truce {
  const lastHour = begin || 24;
  if (hours >= lastHour || hours < end) return Truce.ACTIVE;
  const hasTruce = lastHour < 24 || end > 0;
  const isNear = hasTruce && 60 * hours + minutes > 60 * lastHour - notice / 60;
  return isNear ? Truce.NEAR : Truce.NONE;
}

/**
 * Truce of the cities during another war: from `from` on, for `length` seconds. `notice`: seconds before the truce in
 * which it is `NEAR`.
 */
export function truceAround(now: number, from: number, length: number, notice: number): Truce {
  if (now >= from) return now <= from + length ? Truce.ACTIVE : Truce.NONE;
  return now >= from - notice ? Truce.NEAR : Truce.NONE;
}

interface CampaignCity {
  id: number;
  preCity: number;
  openlv: number;
}

/**
 * Whether a player has come far enough in the campaign to attack a city. `cleared`: id of the last city whose campaign
 * stages he has won.
 */
export const isReached = ({ id, preCity, openlv }: CampaignCity, cleared: number, level: number): boolean =>
  cleared >= id || (cleared >= preCity && level >= openlv);

/** Number of cities of a grade that a legion can hold at its level. */
export function mostCities(level: Record<`city${1 | 2 | 3 | 4}num`, number> | undefined, grade: number): number {
  return level && grade >= 1 && grade <= 4 ? level[`city${grade as 1}num`] : 0;
}

/** Id of the highest fame level that this number of cities gives; 0 for none. */
export function fameOf(fameLevels: Iterable<{ id: number; limited: string }>, cities: number): number {
  let fame = 0;
  for (const { id, limited } of fameLevels) {
    // `limited` is "0,number of cities".
    const neededCities = Number(splitPlaces(limited)[1]);
    if (cities >= neededCities) fame = Math.max(fame, id);
  }
  return fame;
}

/** Milliseconds in which a garrison regains one troop. Cities of players' legions have their own rate. */
export const recoveryTime = ({ npcCD, mwCD }: { npcCD: number; mwCD: number }, owner: number): number =>
  owner > NPC_LEGION ? npcCD : mwCD;

/**
 * Number of periods since a legion last collected the city's goods, at most `most`. Each period lets it collect a
 * further share.
 */
export const chargesSince = (last: number, now: number, period: number, most: number): number =>
  period > 0 ? Math.min(most, Math.max(0, Math.floor((now - last) / period))) : 0;

/** Server time in seconds at which an hour begins; `day` counts from the day of `midnight`. */
export const hourStart = (midnight: number, day: number, hour: number): number => midnight + day * DAY + hour * HOUR;

/**
 * Every hour that the booked crusades (planned wars) occupy, with the legion. `bookings`: start and legion of each
 * crusade.
 */
export function bookedHours(bookings: Record<string, number>, crusadeSeconds: number): Map<number, number> {
  const hours = new Map<number, number>();
  const length = Math.ceil(crusadeSeconds / HOUR);
  for (const [start, legion] of Object.entries(bookings))
    for (let i = 0; i < length; i++) hours.set(Number(start) + i * HOUR, Number(legion));
  return hours;
}

/** Whether a crusade (planned war) that begins at `start` overlaps no booked hour. */
export function hasRoom(hours: ReadonlyMap<number, number>, start: number, crusadeSeconds: number): boolean {
  const length = Math.ceil(crusadeSeconds / HOUR);
  return Array.from({ length }, (_, i) => start + i * HOUR).every((hour) => !hours.has(hour));
}
