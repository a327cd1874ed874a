import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { DAY, HOUR, midnight } from '../../src/core/day';
import type { TableRows } from '../../src/core/TableRows';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { row, type Row, table } from '../core/tables';
import { meetsCondition } from '../player/functions';
import { When, NO_END, nextSpan } from './planTimes';

// The runs of activities. Each plan of the calendar (a row of `ACTIVITY_PLAN`) has an activity, and `planTimes`
// computes when it takes place. A `Run` is one of these periods. Its `activityId` is made of the plan and the time of
// its start, so that clients do not take a new run for the last one.

const ANNOUNCED_AHEAD = DAY;

/** One run of a plan. Times are in server seconds. */
export interface Run {
  activityId: number;
  plan: Row<'ACTIVITY_PLAN'>;
  define: Row<'ACTIVITY_DEFINE'>;
  start: number;
  end: number;
}

/** Seconds from the start of one run to that of the next. */
export const roundOf = ({ plan }: Run): number =>
  (plan.type === When.ROUNDS && Number(plan.param.split(',')[1]) * DAY) || Infinity;

export const isRunning = (run: Run, now: number): boolean => now >= run.start && (run.end === NO_END || now < run.end);

/** When players first see an activity that has not begun. */
export function announcedAt({ plan, start }: Pick<Run, 'plan' | 'start'>): number {
  // Seasons have a preview of their own.
  const isSeason = row('ACTIVITY_DEFINE', plan.define)?.type === ActivityDefineType.CROSSSERVICE_COMPETING;
  if (isSeason) return start;
  return plan.type === When.WEEKDAYS ? midnight(start) : start - ANNOUNCED_AHEAD;
}

/** The run of a plan that is running or announced. */
export function runOf({ server, now }: Pick<Context, 'server' | 'now'>, plan: Row<'ACTIVITY_PLAN'>): Run | null {
  const define = row('ACTIVITY_DEFINE', plan.define);
  const span = nextSpan(plan, server, now);
  if (!define || !span) return null;
  const [start, end] = span;
  const isOver = end !== NO_END && now >= end;
  if (isOver || now < announcedAt({ plan, start })) return null;
  return { activityId: activityIdOf(plan, start), plan, define, start, end };
}

/** Each run has its own id. Otherwise clients would take it for the previous run. */
const activityIdOf = ({ id }: { id: number }, start: number) => id * 100_000 + (Math.floor(start / HOUR) % 100_000);

export const planOf = (activityId: number) => row('ACTIVITY_PLAN', Math.floor(activityId / 100_000));

/** Returns a run that has ended, because players can still get rewards from it. */
export function endedRun(planId: number, start: number, now: number): Run | null {
  const plan = row('ACTIVITY_PLAN', planId);
  const define = plan && row('ACTIVITY_DEFINE', plan.define);
  // A developer may have ended the run early.
  const end = Math.min(now, start + (plan?.time || Infinity));
  return define ? { activityId: activityIdOf(plan, start), plan, define, start, end } : null;
}

/** All activities that are running or announced, or those that `isWanted` selects. */
export function runningActivities(
  place: Pick<Context, 'server' | 'now'>,
  isWanted: (define: Run['define']) => boolean = () => true,
): Run[] {
  return [...table('ACTIVITY_PLAN').values()].flatMap((plan) => {
    const define = row('ACTIVITY_DEFINE', plan.define);
    // Call `isWanted` first, because computing the times of a run is slower.
    if (!define || !isWanted(define)) return [];
    return runOf(place, plan) ?? [];
  });
}

/** The running activity that the window `panel` shows; undefined if there is none. */
export const runIn = (place: Pick<Context, 'server' | 'now'>, panel: number): Run | undefined =>
  runningActivities(place, ({ panelid }) => panelid === panel).find((run) => isRunning(run, place.now));

/** The activity with this id, if it is still running. */
export const stillRunning = (place: Pick<Context, 'server' | 'now'>, activityId: number): Run | undefined =>
  runningActivities(place).find((run) => run.activityId === activityId && isRunning(run, place.now));

/**
 * Returns the running activity with this id. Refuses if it is not running, is closed to the player's level, or is shown
 * by another window than `panel`.
 */
export function needRunning(context: Context, activityId: number, panel?: number): Run {
  const candidates = runningActivities(context, ({ panelid }) => panel === undefined || panelid === panel);
  const run = candidates.find((candidate) => candidate.activityId === activityId);
  need(run, Text.IS_OVER);
  need(isRunning(run, context.now), Text.EVENT_CLOSED);
  need(meetsCondition(context.player, run.plan.level1), Text.NOT_OPEN);
  return run;
}

/** Like `needRunning`, for requests that contain no activity id. */
export function runningOf(context: Context, panel: number): Run {
  const run = runIn(context, panel);
  need(run, Text.EVENT_CLOSED);
  need(meetsCondition(context.player, run.plan.level1), Text.NOT_OPEN);
  return run;
}

/**
 * Rows of one of the activity's tables, by id. `at` is the index of the table's name in `template`. `columns` is a
 * table with the same columns, which is read if that name is empty.
 */
export function rowsOf<T extends keyof TableRows>(run: Run, columns: T, at = 0): Map<string, Row<T>> {
  return table((run.define.template.split(',')[at] || columns) as T);
}
