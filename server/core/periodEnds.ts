import { HOUR, startOfGameDay, WEEK } from '../../src/core/day';
import { GameConfig } from '../../src/core/GameConfig';
import type { GameServer } from './GameServer';

// When periods, such as days and seasons, end. The world stores two lists, by the name of the period: `ENDS`, the ends
// that are still to come, and `SETTLED`, the last ends whose results have been computed.

export interface Period {
  /** When the current period ends, in server seconds. */
  until: (server: GameServer) => number;
  settle: (server: GameServer) => void;
}

export const periods = new Map<string, Period>();

/** By name, when the current period ends, in server seconds. Periods without a known end are missing. */
type Ends = Record<string, number>;

export const ENDS = 'turns';
/** Name of the saved record with the last end of each period whose results have been computed. */
export const SETTLED = 'settledTurns';

export const none = (): Ends => ({});

// The server at another time

/** Seconds between the last moment of a period and its end. */
const MOMENT_SECONDS = 0.001;

export const lastMomentBefore = (end: number): number => end - MOMENT_SECONDS;

/** The same server with another current time, to compute what holds at that time. */
export const serverAt = (server: GameServer, now: number): GameServer => Object.create(server, { now: { value: now } });

// The next ends

/** The next end of each period. Periods whose next end is not known yet are left out. */
export function endsAt(server: GameServer): Ends {
  const lastEnds = server.world.look(SETTLED, none);
  const nextEnds: Ends = {};
  for (const [name, { until }] of periods) {
    // `until` returns the next end after the time that this server shows.
    const serverThen = serverToCountFrom(server, lastEnds[name]);
    const end = until(serverThen);
    const isKnown = end > serverThen.now && end < Infinity;
    if (isKnown) nextEnds[name] = end;
  }
  return nextEnds;
}

/**
 * The server at the time from which the next end of a period counts. That is now, or the last settled end if the clock
 * was set back since: the same period must not end again. If the clock was wrong by more than a week, it may.
 */
function serverToCountFrom(server: GameServer, lastEnd: number | undefined): GameServer {
  const wasSetBack = lastEnd !== undefined && lastEnd > server.now && lastEnd < server.now + WEEK;
  return wasSetBack ? serverAt(server, lastEnd) : server;
}

// Worlds of older servers, and of other time zones

/** The ends of all periods in a world in which none are stored yet. */
export function firstEnds(server: GameServer, time: number): Ends {
  const { world } = server;
  const isOldWorld = world.has('rankPrizes');
  if (!isOldWorld) return endsAt(serverAt(server, lastMomentBefore(time)));
  // Worlds of older servers only contain the last day on which the server was running. Periods that have ended since
  // then are still to be settled.
  const endOfLastDay = startOfGameDay(world.look('rankPrizes', () => ({ day: 0 })).day + 1);
  return endsAt(serverAt(server, Math.min(time, lastMomentBefore(endOfLastDay))));
}

/** Name of the saved record with the time zone for which the ends of periods were computed. */
const ZONE = 'zone';

/**
 * A start in another time zone changes the time at which days begin. Moves all stored ends, so that each day is still
 * settled once.
 */
export function moveEnds({ world }: GameServer): void {
  const { serverZone } = GameConfig;
  const savedZone = world.slice(ZONE, () => ({ hours: serverZone }));
  if (savedZone.hours === serverZone) return;
  const hoursFurtherEast = serverZone - savedZone.hours;
  savedZone.hours = serverZone;
  for (const slice of [ENDS, SETTLED]) {
    const ends = world.slice(slice, none);
    // Days begin earlier in zones further east.
    for (const name of Object.keys(ends)) ends[name] -= hoursFurtherEast * HOUR;
  }
}
