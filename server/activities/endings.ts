import type { GameServer } from '../core/GameServer';
import { everySecond } from '../core/seconds';
import { row } from '../core/tables';
import { NO_END, type Run, runs } from './schedule';

type Ending = (server: GameServer, run: Run) => void;
const endings = new Map<number, Ending>();

/** Runs once when an activity that this panel shows has ended, also while the server rested. */
export function onEnd(panel: number, then: Ending): void {
  endings.set(panel, then);
}

interface Held {
  plan: number;
  start: number;
  end: number;
}

everySecond((server) => {
  const held = server.world.slice('heldActivities', () => ({}) as Record<string, Held>);
  for (const { activityId, plan, define, start, end } of runs({ server, now: server.now }))
    if (endings.has(define.panelid) && end !== NO_END && start <= server.now)
      held[activityId] ??= { plan: plan.id, start, end };
  for (const [id, { plan: planId, start, end }] of Object.entries(held)) {
    if (server.now < end) continue;
    delete held[id];
    const plan = row('ACTIVITY_PLAN', planId);
    const define = plan && row('ACTIVITY_DEFINE', plan.define);
    if (define) endings.get(define.panelid)?.(server, { activityId: Number(id), plan, define, start, end });
  }
});
