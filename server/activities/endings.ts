import { WEEK } from '../../src/core/day';
import { tryStep } from '../core/atOnce';
import type { GameServer } from '../core/GameServer';
import { onPeriodEnd } from '../core/periods';
import { everySecond } from '../core/seconds';
import { row } from '../core/tables';
import { type Run, runningActivities } from './schedule';
import { NO_END } from './planTimes';

type Ending = (server: GameServer, run: Run) => void;
const endings = new Map<number, Ending>();

/**
 * Runs `then` once when an activity that the window `panel` shows ends. If the server is stopped at that time, it runs
 * after the next start.
 */
export function onActivityEnd(panel: number, then: Ending): void {
  endings.set(panel, then);
}

interface StartedRun {
  plan: number;
  start: number;
  end: number;
}

type StartedRuns = Record<string, StartedRun>;
const STARTED = 'heldActivities';
const startedRuns = ({ world }: GameServer) => world.look(STARTED, (): StartedRuns => ({}));

/**
 * End times of activities that have ended in the last week. If the clock is set back, these activities run again, but
 * their `Ending` functions must not run twice.
 */
const ENDED = 'endedActivities';
const noneEnded = (): Record<string, number> => ({});

/**
 * Ends all activities whose time was over at `time`. If one fails, the others still end, and it is tried again later.
 */
function endRunsBefore(server: GameServer, time: number): void {
  for (const [id, run] of Object.entries(startedRuns(server))) {
    const isRunning = time < run.end;
    if (!isRunning) tryStep(server, () => endRun(server, id, run, time));
  }
}

/** Runs the `Ending` function of an activity, and saves that it has ended, so that the function runs only once. */
function endRun(server: GameServer, id: string, { plan: planId, start, end }: StartedRun, time: number): void {
  const plan = row('ACTIVITY_PLAN', planId);
  const define = plan && row('ACTIVITY_DEFINE', plan.define);
  if (define) endings.get(define.panelid)?.(server, { activityId: Number(id), plan, define, start, end });
  delete server.world.slice(STARTED, (): StartedRuns => ({}))[id];

  const endTimes = server.world.slice(ENDED, noneEnded);
  for (const ended of Object.keys(endTimes)) if (endTimes[ended] < time - WEEK) delete endTimes[ended];
  endTimes[id] = end;
}

onPeriodEnd(
  'activities',
  (server) => Math.min(...Object.values(startedRuns(server)).map(({ end }) => end)),
  (server) => endRunsBefore(server, Math.ceil(server.now)),
);

everySecond((server) => {
  const knownRuns = { ...server.world.look(ENDED, noneEnded), ...startedRuns(server) };
  for (const { activityId, plan, define, start, end } of runningActivities({ server, now: server.now })) {
    const hasEnding = endings.has(define.panelid) && end !== NO_END;
    const hasBegun = start <= server.now;
    if (hasEnding && hasBegun && !knownRuns[activityId])
      server.world.slice(STARTED, (): StartedRuns => ({}))[activityId] = { plan: plan.id, start, end };
  }
  // After a long stop of the server, several activities may have ended one after the other.
  endRunsBefore(server, server.now);
});
