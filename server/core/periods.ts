import { MINUTE } from '../../src/core/day';
import { tryStep } from './atOnce';
import type { GameServer } from './GameServer';
import {
  type Period,
  periods,
  lastMomentBefore,
  serverAt,
  ENDS,
  SETTLED,
  none,
  endsAt,
  firstEnds,
  moveEnds,
} from './periodEnds';

// Periods, such as days, weeks and seasons, whose results are computed (settled) when they end. If the server was
// stopped at that moment, this happens at its next start.
//
// The course of an end: the server's clock `now` stops just before it, while `time` runs on. The next request, or the
// next second, calls `settleEndedPeriods`. When all results are computed, the clock continues. `periodEnds` knows when
// periods end.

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

// At the end of a period

/**
 * Settles ended periods before a request is answered. After the end of a day, for example, a payment must count for the
 * new day.
 */
export function settleBeforeRequest(server: GameServer): void {
  if (server.time >= server.nextPeriodEnd) settleEndedPeriods(server);
}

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
 * When a failed settlement is repeated, by the name of its period. Not saved, since a restart repeats the settlement at
 * once.
 */
const retries = new WeakMap<GameServer, Record<string, number>>();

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
