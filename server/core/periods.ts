import { HOUR, MINUTE, startOfGameDay, WEEK } from '../../src/core/day';
import { GameConfig } from '../../src/core/GameConfig';
import { tryStep } from './atOnce';
import type { GameServer } from './GameServer';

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

/**
 * The ends of all current periods. After the clock was set back, a settled period does not end again, unless the clock
 * was wrong by more than a week.
 */
function endsAt(server: GameServer): Ends {
  const settled = server.world.look(SETTLED, none);
  return Object.fromEntries(
    [...periods].flatMap(([name, { until }]) => {
      const lastEnd = settled[name];
      const wasSetBack = lastEnd > server.now && lastEnd < server.now + WEEK;
      // At the end of the settled period, the next one has begun.
      const serverThen = wasSetBack ? serverAt(server, lastEnd) : server;
      const end = until(serverThen);
      // `until` returns Infinity while there is no next end.
      const isKnown = end > serverThen.now && end < Infinity;
      return isKnown ? [[name, end]] : [];
    }),
  );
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
  const currentZone = () => ({ hours: serverZone });
  // `slice` also saves the current zone, if none is saved yet.
  const { hours: savedZone } = world.has(ZONE) ? world.look(ZONE, currentZone) : world.slice(ZONE, currentZone);
  if (savedZone === serverZone) return;
  world.slice(ZONE, currentZone).hours = serverZone;
  for (const slice of [ENDS, SETTLED]) {
    const ends = world.slice(slice, none);
    // Days begin earlier in zones further east.
    for (const name of Object.keys(ends)) ends[name] -= (serverZone - savedZone) * HOUR;
  }
}

/**
 * When a failed settlement is repeated, by the name of its period. Not saved, since a restart repeats the settlement at
 * once.
 */
const retries = new WeakMap<GameServer, Record<string, number>>();

/** Settles the periods that have ended by `time`, the earliest first. One that fails is repeated after a minute. */
function settleInOrder(server: GameServer, ends: Readonly<Ends>, time: number): void {
  const retryTimes = retries.get(server) ?? {};
  const hasJustFailed = (name: string) => time < retryTimes[name];
  const endedPeriods = [...periods.keys()].filter((name) => ends[name] <= time && !hasJustFailed(name));
  for (const name of endedPeriods.sort((a, b) => ends[a] - ends[b])) {
    const isSettled = settlePeriod(server, name, ends[name]);
    if (!isSettled) retries.set(server, Object.assign(retryTimes, { [name]: time + MINUTE }));
  }
}

/**
 * Computes the results of all periods, such as days and seasons, that have ended by `time`. Then the server's clock can
 * run to the next end. If a settlement fails, it is repeated every minute.
 */
export function settleEndedPeriods(server: GameServer, time = server.time ?? server.now): void {
  const { world } = server;
  moveEnds(server);
  const endsToChange = () => world.slice(ENDS, () => firstEnds(server, time));
  // Always shows the present ends, but only for reading.
  const ends = world.has(ENDS) ? world.look(ENDS, none) : endsToChange();
  settleInOrder(server, ends, time);
  // A settled period has no end any more, so it gets its next one. A period that could not be settled keeps its end.
  const isUnsettled = (name: string) => ends[name] <= time;
  const nextEnds = Object.entries(endsAt(serverAt(server, time))).filter(([name]) => !isUnsettled(name));
  for (const [name, end] of nextEnds) if (ends[name] !== end) endsToChange()[name] = end;
  server.nextPeriodEnd = Math.min(...nextEnds.map(([, end]) => end));
}

/** Computes the result of a period that has ended. Returns false, and changes nothing, if that fails. */
function settlePeriod(server: GameServer, name: string, end: number): boolean {
  const { world, standings } = server;
  // Rankings use the clock of the real server, so that clock must stop at the end of the period too.
  server.nextPeriodEnd = end;
  const then = serverAt(server, lastMomentBefore(end));
  return tryStep(server, () =>
    standings.withoutUpdates(() => {
      periods.get(name)!.settle(then);
      world.slice(SETTLED, none)[name] = end;
      delete world.slice(ENDS, none)[name];
    }),
  );
}

/**
 * Settles ended periods before a request is answered. After the end of a day, for example, a payment must count for the
 * new day.
 */
export function settleBeforeRequest(server: GameServer): void {
  if (server.time >= server.nextPeriodEnd) settleEndedPeriods(server);
}
