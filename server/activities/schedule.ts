import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { DAY, GAME_DAY_START, dayNumber, HOUR, midnight, weekdayOf } from '../../src/core/day';
import type { TableRows } from '../../src/core/TableRows';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { need } from '../core/Refusal';
import { Contest, contestAt, nextSeason, WAR_MAPS_OPEN_AT, throneWar } from '../core/season';
import { row, type Row, table } from '../core/tables';
import { ENDED_BY_HAND, startedByHand } from '../core/byHand';
import { meetsCondition } from '../player/functions';

// When activities run. Each plan of the calendar has its own kind of times, see `When`. A `Run` is one of the periods
// in which the activity of a plan takes place.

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

type Span = [start: number, end: number];

/** The current run of a plan, or its next one; null if there is none. Developers can start and end plans by command. */
function nextSpan(plan: Row<'ACTIVITY_PLAN'>, server: GameServer, now: number): Span | null {
  const startByHand = startedByHand(server)[plan.id];
  if (startByHand === ENDED_BY_HAND) return null;
  const runByHand = startByHand === undefined ? null : spanByHand(plan, startByHand, now);
  return runByHand ?? regularSpan(plan, server, now);
}

/** The run that a developer has started; null if it is over. A plan without a length runs until he ends it. */
function spanByHand({ time: length }: Row<'ACTIVITY_PLAN'>, start: number, now: number): Span | null {
  if (!length) return [start, NO_END];
  const end = start + length;
  return now < end ? [start, end] : null;
}

/** The current or next run of a plan by its own times; null if there is none. */
function regularSpan(plan: Row<'ACTIVITY_PLAN'>, server: GameServer, now: number): Span | null {
  const start = nextStart(plan, server, now);
  if (start === null) return null;
  return [start, plan.type === When.ALWAYS ? NO_END : start + plan.time];
}

/**
 * When the current run of a plan began, or when its next one begins. Null if no run is known: plans of the types
 * `SERVER_WARS` and `BEFORE_SEASONS` are known only while they run. `When` describes all types.
 */
function nextStart(plan: Row<'ACTIVITY_PLAN'>, server: GameServer, now: number): number | null {
  const { type, param, time: length } = plan;
  const isOver = (start: number) => now >= start + length;
  const unlessOver = (start: number) => (isOver(start) ? null : start);
  switch (type) {
    case When.ALWAYS:
      return openingFor(plan, server);
    case When.ROUNDS:
      return startOfRound(plan, server, now);
    case When.DAILY: {
      const startToday = midnight(now) + Number(param) * HOUR;
      return isOver(startToday) ? startToday + DAY : startToday;
    }
    case When.WEEKDAYS:
      return startOnWeekday(plan, now);
    case When.SERVER_WARS: {
      const start = eveningBeforeServerWar(server, now);
      return start === null ? null : unlessOver(start);
    }
    case When.THRONE_WARS:
      return throneWar(server);
    case When.BEFORE_SEASONS: {
      const start = nextSeason(server).start - length;
      const hasBegun = start <= now;
      return hasBegun ? unlessOver(start) : null;
    }
    case When.PART:
      return startOfPart(plan, server, now);
    default:
      // Only a developer can start other plans here. Servers of distribution platforms run those of type 15.
      return null;
  }
}

/** When a plan begins on the day on which the server was opened: at midnight or with the game day. */
const openingFor = ({ opentime }: Row<'ACTIVITY_PLAN'>, { openedAt }: GameServer): number =>
  midnight(openedAt) + (opentime ? GAME_DAY_START : 0);

/** 23:00 on the evening before a war between servers. Null if today (from 23:00 on: tomorrow) is no day of a war. */
function eveningBeforeServerWar(server: GameServer, now: number): number | null {
  // From 23:00 on, this is already the next day.
  const day = midnight(now + HOUR);
  const isWarDay = contestAt(server.season, day + WAR_MAPS_OPEN_AT) === Contest.SERVERS;
  return isWarDay ? day - HOUR : null;
}

/** Start of the current or next run of a plan that returns at regular intervals. Without an interval it runs once. */
function startOfRound(plan: Row<'ACTIVITY_PLAN'>, server: GameServer, now: number): number {
  const [firstDay, daysBetween = 0] = plan.param.split(',').map(Number);
  const firstStart = openingFor(plan, server) + firstDay * DAY;
  const runsOnce = !daysBetween;
  if (runsOnce || now < firstStart) return firstStart;
  const interval = daysBetween * DAY;
  const latestStart = firstStart + Math.floor((now - firstStart) / interval) * interval;
  const isOver = now >= latestStart + plan.time;
  return isOver ? latestStart + interval : latestStart;
}

/** Start of the current or next run of a plan that takes place on some days of the week. */
function startOnWeekday({ param, time: length }: Row<'ACTIVITY_PLAN'>, now: number): number {
  const [hour, weekdays] = param.split(':');
  for (let day = midnight(now); ; day += DAY) {
    const start = day + Number(hour) * HOUR;
    const isOver = now >= start + length;
    if (!isOver && weekdays.includes(String(weekdayOf(dayNumber(day))))) return start;
  }
}

/** Start of a plan that takes place during another plan, some seconds after its start. Null if it is over. */
function startOfPart({ param, time: length }: Row<'ACTIVITY_PLAN'>, server: GameServer, now: number): number | null {
  const [wholePlan, delay] = param.split(',').map(Number);
  const whole = nextSpan(row('ACTIVITY_PLAN', wholePlan)!, server, now);
  if (!whole) return null;
  const [startOfWhole] = whole;
  const start = startOfWhole + delay;
  const isOver = now >= start + length;
  return isOver ? null : start;
}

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
