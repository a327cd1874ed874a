import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { DAY, GAME_DAY_START, dayNumber, HOUR, midnight, weekdayOf } from '../../src/core/day';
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

/** Values of the column `type` in `ACTIVITY_PLAN`, which determines when an activity runs. */
enum When {
  /** Always, from the opening of the server. */
  ALWAYS = 0,
  /** At regular intervals. `param` is "days from the server's opening to the first run,days from run to run". */
  ROUNDS = 6,
  /** Every day at the hour in `param`. */
  DAILY = 7,
  /** In a season: from the night before each war of servers until its result has been shown. */
  SERVER_WARS = 10,
  /**
   * On some days of the week. `param` is "hour:weekdays", such as "20:1,3,5". Such activities take turns, so each is
   * announced on its own day only.
   */
  WEEKDAYS = 11,
  /** Before each season of four servers. */
  BEFORE_SEASONS = 12,
  /** During another plan, some seconds after its start. `param` is "id of that plan,seconds". */
  PART = 13,
  /** Outside the seasons: on both days of each throne war. */
  THRONE_WARS = 14,
}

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

/** The current or next run of a plan. Null if there is none, or if only a developer can start it. */
function nextSpan(plan: Row<'ACTIVITY_PLAN'>, server: GameServer, now: number): [start: number, end: number] | null {
  const { openedAt } = server;
  const length = plan.time;
  const started = startedByHand(server)[plan.id];
  if (started === 0) return null;
  if (started !== undefined && now < started + (length || Infinity))
    return [started, length ? started + length : NO_END];
  const opening = midnight(openedAt) + (plan.opentime ? GAME_DAY_START : 0);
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
      const begun = nextSpan(row('ACTIVITY_PLAN', whole)!, server, now);
      return begun && now < begun[0] + after + length ? [begun[0] + after, begun[0] + after + length] : null;
    }
    default:
      return null;
  }
}

export function announcedAt({ plan, start }: Pick<Run, 'plan' | 'start'>): number {
  // Seasons have a preview of their own, so the activity itself is not announced before it starts.
  const isSeason = row('ACTIVITY_DEFINE', plan.define)?.type === ActivityDefineType.CROSSSERVICE_COMPETING;
  return start - (isSeason ? 0 : plan.type === When.WEEKDAYS ? start - midnight(start) : ANNOUNCED_AHEAD);
}

/** The run of a plan that is running or announced. */
export function runOf({ server, now }: Pick<Context, 'server' | 'now'>, plan: Row<'ACTIVITY_PLAN'>): Run | null {
  const define = row('ACTIVITY_DEFINE', plan.define);
  const [start, end] = nextSpan(plan, server, now) ?? [Infinity, 0];
  if (!define || now < announcedAt({ plan, start }) || (end !== NO_END && now >= end)) return null;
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

/** All activities that are running or announced. */
export function runningActivities(
  place: Pick<Context, 'server' | 'now'>,
  isMeant?: (define: Run['define']) => boolean,
): Run[] {
  return [...table('ACTIVITY_PLAN').values()].flatMap((plan) => {
    const define = row('ACTIVITY_DEFINE', plan.define);
    // Check `isMeant` first, because computing the times of a run is slower.
    return !define || (isMeant && !isMeant(define)) ? [] : (runOf(place, plan) ?? []);
  });
}

/** The running activity that the window `panel` shows; undefined if there is none. */
export const runIn = (place: Pick<Context, 'server' | 'now'>, panel: number): Run | undefined =>
  runningActivities(place, ({ panelid }) => panelid === panel).find((run) => isRunning(run, place.now));

/** The activity with this id, if it is still running. */
export const stillRunning = (place: Pick<Context, 'server' | 'now'>, activityId: number): Run | undefined =>
  runningActivities(place).find((one) => one.activityId === activityId && isRunning(one, place.now));

/**
 * Returns a running activity. Refuses if it is not running, is closed to the player's level, or belongs to another
 * panel than `panel`.
 */
export function needRunning(context: Context, activityId: number, panel?: number): Run {
  const run = runningActivities(context, ({ panelid }) => panel === undefined || panelid === panel).find(
    (one) => one.activityId === activityId,
  );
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
