import { HOUR, MINUTE, startOfGameDay, WEEK } from '../../src/core/day';
import { GameConfig } from '../../src/core/GameConfig';
import { tryStep } from './atOnce';
import type { GameServer } from './GameServer';

interface Period {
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
export const lastMomentBefore = (turn: number): number => turn - MOMENT_SECONDS;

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
      const isBack = settled[name] > server.now && settled[name] < server.now + WEEK;
      const then = isBack ? serverAt(server, settled[name]) : server;
      const end = until(then);
      return end > then.now && end < Infinity ? [[name, end]] : [];
    }),
  );
}

function firstEnds(server: GameServer, time: number): Ends {
  const { world } = server;
  // Worlds of older servers only contain the last day on which the server was running.
  const awake = world.has('rankPrizes') ? startOfGameDay(world.look('rankPrizes', () => ({ day: 0 })).day + 1) : time;
  return endsAt(serverAt(server, Math.min(time, lastMomentBefore(awake))));
}

/** Name of the saved record with the time zone for which the ends of periods were computed. */
const ZONE = 'zone';

/**
 * A start in another time zone changes the time at which days begin. Moves all stored ends, so that each day is still
 * settled once.
 */
function moveEnds({ world }: GameServer): void {
  const { serverZone } = GameConfig;
  const make = () => ({ hours: serverZone });
  const { hours } = world.has(ZONE) ? world.look(ZONE, make) : world.slice(ZONE, make);
  if (hours === serverZone) return;
  world.slice(ZONE, make).hours = serverZone;
  for (const slice of [ENDS, SETTLED]) {
    const ends = world.slice(slice, none);
    for (const name of Object.keys(ends)) ends[name] -= (serverZone - hours) * HOUR;
  }
}

/**
 * When a failed settlement is repeated, by the name of its period. Not saved, since a restart repeats the settlement at
 * once.
 */
const retries = new WeakMap<GameServer, Record<string, number>>();

/**
 * Settles all periods that have ended by `time`, and lets the server's clock run to the next end. A failed settlement
 * is repeated every minute.
 */
export function settleEndedPeriods(server: GameServer, time = server.time ?? server.now): void {
  const { world } = server;
  moveEnds(server);
  const toChange = () => world.slice(ENDS, () => firstEnds(server, time));
  const ends = world.has(ENDS) ? world.look(ENDS, none) : toChange();
  const isDue = (name: string) => ends[name] <= time;
  const notBefore = retries.get(server) ?? {};
  const isAttempted = (name: string) => isDue(name) && !(time < notBefore[name]);
  for (const name of [...periods.keys()].filter(isAttempted).sort((a, b) => ends[a] - ends[b])) {
    // Rankings use the clock of the real server, so that clock must stop at the end of the period too.
    server.nextPeriodEnd = ends[name];
    const then = serverAt(server, lastMomentBefore(ends[name]));
    const isDone = tryStep(server, () =>
      server.standings.withoutUpdates(() => {
        periods.get(name)!.settle(then);
        world.slice(SETTLED, none)[name] = ends[name];
        delete toChange()[name];
      }),
    );
    if (!isDone) retries.set(server, Object.assign(notBefore, { [name]: time + MINUTE }));
  }
  const next = Object.entries(endsAt(serverAt(server, time))).filter(([name]) => !isDue(name));
  for (const [name, end] of next) if (ends[name] !== end) toChange()[name] = end;
  server.nextPeriodEnd = Math.min(...next.map(([, end]) => end));
}

/**
 * Settles ended periods before a request is answered. After the end of a day, for example, a payment must count for the
 * new day.
 */
export function settleBeforeRequest(server: GameServer): void {
  if (server.time >= server.nextPeriodEnd) settleEndedPeriods(server);
}
