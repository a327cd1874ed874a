import { DAY, midnight } from '../../src/core/day';
import { seenByHand } from './byHand';
import type { GameServer } from './GameServer';
import { existingRow } from './tables';
import { type Season, type Clock, nextSeason } from './season';

// Which contest of the king war takes place on an evening. Legions fight for the throne every few weeks, on two
// evenings. In a season, servers fight each evening instead.

/** Seconds after midnight at which the war maps open. */
export const WAR_MAPS_OPEN_AT = 20 * 3600;
/** Days of a season, counted from 0, on which all four servers fight each other. */
const GREAT_DAYS = [6, 13];
const isGreatDay = ({ start }: Season, time: number): boolean => GREAT_DAYS.includes(Math.floor((time - start) / DAY));

/**
 * Kinds of contests in the king war, in which legions or servers fight for points. Each kind has its own start areas.
 */
export enum Contest {
  LEGIONS = 1,
  SERVERS,
  FOUR_SERVERS,
}

/** The contest on an evening. In a season servers fight: on most days two, on great days all four. */
export function contestAt(season: Season | null | undefined, time: number): Contest {
  if (!season || time < season.start || time >= season.end) return Contest.LEGIONS;
  return isGreatDay(season, time) ? Contest.FOUR_SERVERS : Contest.SERVERS;
}

/** Id of the activity plan in which legions fight for the throne. */
const THRONE_PLAN = 82;
/** Number of the second evening of a throne war, on which the throne is won. */
export const FINAL_STAGE = 2;

type War = Clock & Pick<GameServer, 'season'>;

/**
 * Midnight at the start of the throne war that is on at `time`, or of the next one, in server seconds. During a season
 * there is none.
 */
export function throneWar(server: War, time = server.now): number {
  const { time: length } = existingRow('ACTIVITY_PLAN', THRONE_PLAN);
  // A developer can also start a war, by command.
  const startByHand = midnight(seenByHand(server)[THRONE_PLAN] ?? 0);
  const isOver = time >= startByHand + length;
  return isOver ? regularThroneWar(server, time) : startByHand;
}

/** Midnight at the start of the regular throne war that is on at `now`, or of the next one. Seasons have none. */
function regularThroneWar(server: War, now: number): number {
  const { param, time: length } = existingRow('ACTIVITY_PLAN', THRONE_PLAN);
  // "days from the server's opening to the first war,days from war to war"
  const [toFirstStart, interval] = param.split(',').map((days) => Number(days) * DAY);
  const firstStart = midnight(server.openedAt) + toFirstStart;
  const seasons = [server.season, nextSeason(server)];
  // During a season, servers fight each other instead of legions.
  const isInSeason = (start: number) =>
    seasons.some((season) => contestAt(season, start + WAR_MAPS_OPEN_AT) !== Contest.LEGIONS);
  const isOver = (start: number) => now >= start + length;
  const warsBefore = Math.max(0, Math.floor((now - firstStart) / interval));
  let start = firstStart + warsBefore * interval;
  while (isOver(start) || isInSeason(start)) start += interval;
  return start;
}

/** The contest on the evening that begins at `start`, and its stage. Null if there is none. */
export function warAt(server: War, start: number): { contest: Contest; stage: number } | null {
  const contest = contestAt(server.season, start);
  if (contest !== Contest.LEGIONS) return { contest, stage: FINAL_STAGE };
  // The stage is the number of the day. Before the next throne war begins, it is 0 or less.
  const stage = Math.floor((start - throneWar(server, start)) / DAY) + 1;
  return stage === 1 || stage === FINAL_STAGE ? { contest, stage } : null;
}
