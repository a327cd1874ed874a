import { DAY, GAME_DAY_START, dayNumber, HOUR, midnight, weekdayOf } from '../../src/core/day';
import type { GameServer } from '../core/GameServer';
import { nextSeason } from '../core/season';
import { Contest, contestAt, WAR_MAPS_OPEN_AT, throneWar } from '../core/warCalendar';
import { existingRow, type Row } from '../core/tables';
import { ENDED_BY_HAND, startedByHand } from '../core/byHand';

// Computes when the activity of a plan takes place. A plan is a row of `ACTIVITY_PLAN`. Its columns `type` and `param`
// say when it runs: type 7 with "20", for example, is every day at 20:00. `nextSpan` returns the current or the next
// run.

export const NO_END = -1;

/** Values of the column `type` in `ACTIVITY_PLAN`, which determines when an activity runs. */
export enum When {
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

type Span = [start: number, end: number];

/** The current run of a plan, or its next one; null if there is none. Developers can start and end plans by command. */
export function nextSpan(plan: Row<'ACTIVITY_PLAN'>, server: GameServer, now: number): Span | null {
  const startByHand = startedByHand(server)[plan.id];
  if (startByHand === ENDED_BY_HAND) return null;
  if (startByHand !== undefined) {
    // A plan without a length runs until the developer ends it.
    if (!plan.time) return [startByHand, NO_END];
    const end = startByHand + plan.time;
    if (now < end) return [startByHand, end];
  }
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
      // The plan takes place during another one.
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
  const whole = nextSpan(existingRow('ACTIVITY_PLAN', wholePlan), server, now);
  if (!whole) return null;
  const [startOfWhole] = whole;
  const start = startOfWhole + delay;
  const isOver = now >= start + length;
  return isOver ? null : start;
}
