import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { DAY, DAY_TURN, dayNumber, HOUR, midnight, weekdayOf } from '../../src/core/day';
import type { TableRows } from '../../src/core/TableRows';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { need } from '../core/Refusal';
import { Contest, contestAt, nextSeason, WAR_MAPS_OPEN_AT, throneWar } from '../core/season';
import { row, type Row, table } from '../core/tables';
import { startedByHand } from '../core/byHand';
import { meetsCondition } from '../player/functions';

export const NO_END = -1;
const ANNOUNCED_AHEAD = DAY;

/** When a plan runs, as its column `type` says. */
enum When {
  /** From the server's opening on. */
  ALWAYS = 0,
  /** In rounds: "first day,days of a round". */
  ROUNDS = 6,
  /** Every day at that hour. */
  DAILY = 7,
  /** In a season: from the night before each war of servers until its result has been seen. */
  SERVER_WARS = 10,
  /** On those days of the week at that hour: "20:1,3,5". They take turns: each is announced on its own day. */
  WEEKDAYS = 11,
  /** So long before each season of four servers. */
  BEFORE_SEASONS = 12,
  /** So many seconds after another plan, while that one goes on: "plan,seconds". */
  PART = 13,
  /** Outside the seasons: both days of each war for the throne. */
  THRONE_WARS = 14,
}

/** One run of a plan; times in server seconds. */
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

/** When the run is that goes on or comes next; nothing when the plan has had its time, or waits for a developer. */
function spanOf(plan: Row<'ACTIVITY_PLAN'>, server: GameServer, now: number): [start: number, end: number] | null {
  const { openedAt } = server;
  const length = plan.time;
  const started = startedByHand(server)[plan.id];
  if (started === 0) return null;
  if (started !== undefined && now < started + (length || Infinity))
    return [started, length ? started + length : NO_END];
  const opening = midnight(openedAt) + (plan.opentime ? DAY_TURN : 0);
  switch (plan.type) {
    case When.ALWAYS:
      return [opening, NO_END];
    case When.ROUNDS: {
      const [first, every = 0] = plan.param.split(',').map(Number);
      const past = every ? Math.max(0, Math.floor((now - opening - first * DAY) / (every * DAY))) : 0;
      const start = opening + (first + past * every) * DAY;
      return now < start + length || !every
        ? [start, start + length]
        : [start + every * DAY, start + every * DAY + length];
    }
    case When.DAILY: {
      const today = midnight(now) + Number(plan.param) * HOUR;
      const start = now < today + length ? today : today + DAY;
      return [start, start + length];
    }
    case When.SERVER_WARS: {
      const start = midnight(now + HOUR) - HOUR;
      const isHeld = contestAt(server.season, start + HOUR + WAR_MAPS_OPEN_AT) === Contest.SERVERS;
      return isHeld && now < start + length ? [start, start + length] : null;
    }
    case When.THRONE_WARS: {
      const start = throneWar(server);
      return [start, start + length];
    }
    case When.WEEKDAYS: {
      const [hour, days] = plan.param.split(':');
      for (let day = midnight(now); ; day += DAY) {
        const start = day + Number(hour) * HOUR;
        if (now < start + length && days.includes(String(weekdayOf(dayNumber(day))))) return [start, start + length];
      }
    }
    case When.BEFORE_SEASONS: {
      const { start } = nextSeason(server);
      return now >= start - length && now < start ? [start - length, start] : null;
    }
    case When.PART: {
      const [whole, after] = plan.param.split(',').map(Number);
      const begun = spanOf(row('ACTIVITY_PLAN', whole)!, server, now);
      return begun && now < begun[0] + after + length ? [begun[0] + after, begun[0] + after + length] : null;
    }
    default:
      return null;
  }
}

export function announcedAt({ plan, start }: Pick<Run, 'plan' | 'start'>): number {
  // Its own preview announces a season.
  const isSeason = row('ACTIVITY_DEFINE', plan.define)?.type === ActivityDefineType.CROSSSERVICE_COMPETING;
  return start - (isSeason ? 0 : plan.type === When.WEEKDAYS ? start - midnight(start) : ANNOUNCED_AHEAD);
}

/** The run of a plan that goes on or is announced. */
export function runOf({ server, now }: Pick<Context, 'server' | 'now'>, plan: Row<'ACTIVITY_PLAN'>): Run | null {
  const define = row('ACTIVITY_DEFINE', plan.define);
  const [start, end] = spanOf(plan, server, now) ?? [Infinity, 0];
  if (!define || now < announcedAt({ plan, start }) || (end !== NO_END && now >= end)) return null;
  return { activityId: activityIdOf(plan, start), plan, define, start, end };
}

/** Each run has an id of its own, or clients would take it for the last one. */
const activityIdOf = ({ id }: { id: number }, start: number) => id * 100_000 + (Math.floor(start / HOUR) % 100_000);

export const planOf = (activityId: number) => row('ACTIVITY_PLAN', Math.floor(activityId / 100_000));

/** A run that has ended, for those who still have something to get from it. */
export function endedRun(planId: number, start: number, now: number): Run | null {
  const plan = row('ACTIVITY_PLAN', planId);
  const define = plan && row('ACTIVITY_DEFINE', plan.define);
  // It may have been ended early.
  const end = Math.min(now, start + (plan?.time || Infinity));
  return define ? { activityId: activityIdOf(plan, start), plan, define, start, end } : null;
}

/** Every activity that runs or is announced. */
export function runningActivities(
  place: Pick<Context, 'server' | 'now'>,
  isMeant?: (define: Run['define']) => boolean,
): Run[] {
  return [...table('ACTIVITY_PLAN').values()].flatMap((plan) => {
    const define = row('ACTIVITY_DEFINE', plan.define);
    // To find out when one runs takes longer.
    return !define || (isMeant && !isMeant(define)) ? [] : (runOf(place, plan) ?? []);
  });
}

/** The one that this window shows, while it runs. */
export const runIn = (place: Pick<Context, 'server' | 'now'>, panel: number): Run | undefined =>
  runningActivities(place, ({ panelid }) => panelid === panel).find((run) => isRunning(run, place.now));

/** This activity, if it has not ended since somebody has begun something for it. */
export const stillRunning = (place: Pick<Context, 'server' | 'now'>, activityId: number): Run | undefined =>
  runningActivities(place).find((one) => one.activityId === activityId && isRunning(one, place.now));

/** Refuses unless this activity runs and is for the player's level, and is shown by that window where one is named. */
export function needRunning(context: Context, activityId: number, panel?: number): Run {
  const run = runningActivities(context, ({ panelid }) => panel === undefined || panelid === panel).find(
    (one) => one.activityId === activityId,
  );
  need(run, Text.IS_OVER);
  need(isRunning(run, context.now), Text.EVENT_CLOSED);
  need(meetsCondition(context.player, run.plan.level1), Text.NOT_OPEN);
  return run;
}

/** The same for requests that name no activity. */
export function runningOf(context: Context, panel: number): Run {
  const run = runIn(context, panel);
  need(run, Text.EVENT_CLOSED);
  need(meetsCondition(context.player, run.plan.level1), Text.NOT_OPEN);
  return run;
}

/** The rows of one of an activity's tables by id, with the columns of the table that is named. */
export function rowsOf<T extends keyof TableRows>(run: Run, columns: T, at = 0): Map<string, Row<T>> {
  return table((run.define.template.split(',')[at] || columns) as T);
}
