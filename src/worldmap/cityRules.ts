import { DAY, HOUR } from '../core/day';
import { splitPlaces } from '../core/splitList';

// What client and server know alike of the cities that legions fight for.

export enum CityState {
  PEACE,
  PROTECTED,
  /** Everybody knows when the war begins. */
  DECLARED,
  FOUGHT_FOR,
  ENDING,
}

export enum WarType {
  NONE,
  LEGION,
  /** The land itself attacks. */
  NPC,
}

export enum Side {
  NONE,
  ATTACK,
  DEFENCE,
}

/** Holds what no lord can take. */
export const NPC_LEGION = 1;
/** Cities above are goals of crusades; nobody holds them for long. */
export const HIGHEST_GRADE = 5;
/** Cities of this grade and above are attacked only after a declaration. */
export const DECLARED_FROM = 3;
/** Capitals are never fought for by legions. */
export const CAPITAL = 5;

export enum Truce {
  /** Nobody may attack. */
  RESTS,
  FREE,
  /** Nobody may declare a war any more. */
  NEAR,
}

/** Wars end at one hour and begin again at another; 0 and 0 is no truce at all. `notice` in seconds. */
export function truceAt(hours: number, minutes: number, end: number, start: number, notice: number): Truce {
  const last = end || 24;
  if (hours >= last || hours < start) return Truce.RESTS;
  const isNear = (last < 24 || start > 0) && 60 * hours + minutes > 60 * last - notice / 60;
  return isNear ? Truce.NEAR : Truce.FREE;
}

/** Cities rest from `from` on, `length` seconds long, while others are at war; `notice` in seconds. */
export function truceAround(now: number, from: number, length: number, notice: number): Truce {
  if (now >= from) return now <= from + length ? Truce.RESTS : Truce.FREE;
  return now >= from - notice ? Truce.NEAR : Truce.FREE;
}

interface OnTheWay {
  id: number;
  preCity: number;
  openlv: number;
}

/** Whether a lord has come so far in the campaign that he may attack a city. `cleared`: the last that he has cleared. */
export const isReached = ({ id, preCity, openlv }: OnTheWay, cleared: number, level: number): boolean =>
  cleared >= id || (cleared >= preCity && level >= openlv);

/** Grades of cities have their own limits, which rise with the legion's level. */
export function mostCities(level: Record<`city${1 | 2 | 3 | 4}num`, number> | undefined, grade: number): number {
  return level && grade >= 1 && grade <= 4 ? level[`city${grade as 1}num`] : 0;
}

/** The reputation that so many cities give, 0 for none. */
export function fameOf(rows: Iterable<{ id: number; limited: string }>, cities: number): number {
  let fame = 0;
  for (const { id, limited } of rows) if (cities >= Number(splitPlaces(limited)[1])) fame = Math.max(fame, id);
  return fame;
}

/** In how many ms a garrison regains one troop: cities of players' legions have a pace of their own. */
export const recoveryTime = ({ npcCD, mwCD }: { npcCD: number; mwCD: number }, owner: number): number =>
  owner > NPC_LEGION ? npcCD : mwCD;

/** Whole charges of a levy that have come together since the last one. */
export const chargesSince = (last: number, now: number, period: number, most: number): number =>
  period > 0 ? Math.min(most, Math.max(0, Math.floor((now - last) / period))) : 0;

/** The hour of the day in which a crusade would begin, in server seconds. */
export const hourStart = (midnight: number, day: number, hour: number): number => midnight + day * DAY + hour * HOUR;

/** Every hour that the booked crusades hold a city, with the legion. "{start: legion}" */
export function bookedHours(bookings: Record<string, number>, crusadeSeconds: number): Map<number, number> {
  const hours = new Map<number, number>();
  const length = Math.ceil(crusadeSeconds / HOUR);
  for (const [start, legion] of Object.entries(bookings))
    for (let i = 0; i < length; i++) hours.set(Number(start) + i * HOUR, Number(legion));
  return hours;
}

/** Whether a whole crusade has room from there on. */
export function hasRoom(hours: ReadonlyMap<number, number>, start: number, crusadeSeconds: number): boolean {
  const length = Math.ceil(crusadeSeconds / HOUR);
  return Array.from({ length }, (_, i) => start + i * HOUR).every((hour) => !hours.has(hour));
}
