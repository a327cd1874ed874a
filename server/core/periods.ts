import { HOUR, MINUTE, startOfGameDay, WEEK } from '../../src/core/day';
import { GameConfig } from '../../src/core/GameConfig';
import { tryStep } from './atOnce';
import type { GameServer } from './GameServer';

// Periods, such as days, weeks and seasons, whose results are computed when they end. If the server was stopped at that
// moment, this happens at its next start.

interface Period {
  /** When the current period ends, in server seconds. */
  until: (server: GameServer) => number;
  settle: (server: GameServer) => void;
}

const periods = new Map<string, Period>();

/**
 * Adds a kind of period, such as a day or a season, that ends at the time that `until` returns. `settle` computes its
 * result once, before any player sees the next period. The server passed to it shows the last moment of the period,
 * even if the real server was stopped for days. Work on many players belongs in `later`. Periods that end at the same
 * time are settled in the order in which they were added.
 */
export function onPeriodEnd(name: string, until: Period['until'], settle: Period['settle']): void {
  if (periods.has(name)) throw new Error(`two periods are named "${name}": choose another name`);
  periods.set(name, { until, settle });
}

/** Seconds between the last moment of a period and its end. */
const MOMENT_SECONDS = 0.001;
export const lastMomentBefore = (end: number): number => end - MOMENT_SECONDS;

/** The same server with another current time, to compute what holds at that time. */
const serverAt = (server: GameServer, now: number): GameServer => Object.create(server, { now: { value: now } });

/** By name, when the current period ends, in server seconds. Periods without a known end are missing. */
type Ends = Record<string, number>;
const ENDS = 'turns';
/** Name of the saved record with the last end of each period whose results have been computed. */
const SETTLED = 'settledTurns';
const none = (): Ends => ({});

/** The next end of each period. Periods whose next end is not known yet are left out. */
function endsAt(server: GameServer): Ends {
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

/** The ends of all periods in a world in which none are stored yet. */
function firstEnds(server: GameServer, time: number): Ends {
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
function moveEnds({ world }: GameServer): void {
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

/**
 * When a failed settlement is repeated, by the name of its period. Not saved, since a restart repeats the settlement at
 * once.
 */
const retries = new WeakMap<GameServer, Record<string, number>>();

/**
 * Computes the results of all periods, such as days and seasons, that have ended by `time`, the earliest first. Then
 * the server's clock can run to the next end. If a settlement fails, it is repeated every minute.
 */
export function settleEndedPeriods(server: GameServer, time = server.time ?? server.now): void {
  const { world } = server;
  moveEnds(server);
  const isNewWorld = !world.has(ENDS);
  if (isNewWorld) world.slice(ENDS, () => firstEnds(server, time));

  const ends = world.look(ENDS, none);
  const retryTimes = retries.get(server) ?? {};
  const hasJustFailed = (name: string) => time < retryTimes[name];
  const endedPeriods = [...periods.keys()].filter((name) => ends[name] <= time && !hasJustFailed(name));
  for (const name of endedPeriods.sort((a, b) => ends[a] - ends[b])) {
    const isSettled = settlePeriod(server, name, ends[name]);
    if (!isSettled) retries.set(server, Object.assign(retryTimes, { [name]: time + MINUTE }));
  }

  storeNextEnds(server, time);
}

/**
 * Computes the result of a period that has ended, as it was at its last moment. Returns false, and changes nothing, if
 * that fails.
 */
function settlePeriod(server: GameServer, name: string, end: number): boolean {
  // The clock of the real server, which rankings read, shows the last moment before `end` until `storeNextEnds` lets it
  // run again. All other rules read the clock of `serverAtEnd`.
  server.nextPeriodEnd = end;
  const serverAtEnd = serverAt(server, lastMomentBefore(end));
  return tryStep(server, () =>
    server.standings.withFrozenRankings(() => {
      periods.get(name)!.settle(serverAtEnd);
      server.world.slice(SETTLED, none)[name] = end;
      delete server.world.slice(ENDS, none)[name];
    }),
  );
}

/**
 * Gives each settled period its next end, and lets the server's clock run to the earliest one. A period that could not
 * be settled keeps its end.
 */
function storeNextEnds(server: GameServer, time: number): void {
  const { world } = server;
  const ends = world.look(ENDS, none);
  const isUnsettled = (name: string) => ends[name] <= time;
  const nextEnds = Object.entries(endsAt(serverAt(server, time))).filter(([name]) => !isUnsettled(name));
  for (const [name, end] of nextEnds) if (ends[name] !== end) world.slice(ENDS, none)[name] = end;
  server.nextPeriodEnd = Math.min(...nextEnds.map(([, end]) => end));
}

/**
 * Settles ended periods before a request is answered. After the end of a day, for example, a payment must count for the
 * new day.
 */
export function settleBeforeRequest(server: GameServer): void {
  if (server.time >= server.nextPeriodEnd) settleEndedPeriods(server);
}
