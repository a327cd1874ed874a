import { WEEK } from '../../src/core/day';
import { tryStep } from '../core/atOnce';
import type { GameServer } from '../core/GameServer';
import { onPeriodEnd } from '../core/periods';
import { everySecond } from '../core/seconds';
import { row } from '../core/tables';
import { NO_END, type Run, runningActivities } from './schedule';

type Ending = (server: GameServer, run: Run) => void;
const endings = new Map<number, Ending>();

/** Runs once at the last moment of an activity that this panel shows, or after a rest of the server. */
export function onActivityEnd(panel: number, then: Ending): void {
  endings.set(panel, then);
}

interface Held {
  plan: number;
  start: number;
  end: number;
}

type Holding = Record<string, Held>;
const HELD = 'heldActivities';
const held = ({ world }: GameServer) => world.look(HELD, (): Holding => ({}));

/** When those of the last week ended: they run anew when the clock is set back, but do not end again. */
const ENDED = 'endedActivities';
const none = (): Record<string, number> => ({});

function endBy(server: GameServer, time: number): void {
  for (const [id, { plan: planId, start, end }] of Object.entries(held(server))) {
    if (time < end) continue;
    const plan = row('ACTIVITY_PLAN', planId);
    const define = plan && row('ACTIVITY_DEFINE', plan.define);
    tryStep(server, () => {
      if (define) endings.get(define.panelid)?.(server, { activityId: Number(id), plan, define, start, end });
      delete server.world.slice(HELD, (): Holding => ({}))[id];
      const ended = server.world.slice(ENDED, none);
      for (const old of Object.keys(ended)) if (ended[old] < time - WEEK) delete ended[old];
      ended[id] = end;
    });
  }
}

onPeriodEnd(
  'activities',
  (server) => Math.min(...Object.values(held(server)).map(({ end }) => end)),
  (server) => endBy(server, Math.ceil(server.now)),
);

everySecond((server) => {
  const known = { ...server.world.look(ENDED, none), ...held(server) };
  for (const { activityId, plan, define, start, end } of runningActivities({ server, now: server.now }))
    if (endings.has(define.panelid) && end !== NO_END && start <= server.now && !known[activityId])
      server.world.slice(HELD, (): Holding => ({}))[activityId] = { plan: plan.id, start, end };
  // After a long rest several may have ended, one after the other.
  endBy(server, server.now);
});
