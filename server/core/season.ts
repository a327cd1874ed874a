import { DAY, GAME_DAY_START, midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { ENDED_BY_HAND, startedByHand, seenByHand } from './byHand';
import type { GameServer } from './GameServer';
import type { Player } from './Player';
import { type Row, row, setting, table } from './tables';
import { translate } from './translation';

// The seasons, in which this server competes with three others. They follow the calendar, but developers can start and
// end them.

/** A period in which this server competes with three others. `start` and `end` are in server seconds. */
export interface Season {
  issue: number;
  start: number;
  end: number;
}

interface Rival {
  name: string;
  /** Strength of the server's players compared with those of this server: 1 means equally strong. */
  strength: number;
}

const CROSS_SERVER = 1;
/** Id of the seasons in the table `ACTIVITY_PLAN`. */
const SEASON_PLAN = 81;
/** Number of this server among the four of a season. */
const THIS_SERVER = 1;
/** The four servers of a season by number. All but this one are simulated. */
export const RIVALS: Record<number, Rival> = {
  1: { name: translate('Riverlands'), strength: 1 },
  2: { name: translate('Highmoor'), strength: 1.2 },
  3: { name: translate('Saltcoast'), strength: 0.9 },
  4: { name: translate('Ashvale'), strength: 0.7 },
};

/** The flag of a server as "flag:sign:colour", for reports and the maps of the wars. */
export function flagOf(realm: number): string {
  const flags = setting(Setting.SERVER_FLAGS).split(',');
  const isThisServer = realm === THIS_SERVER;
  return isThisServer ? flags[flags.length - 1] : flags[realm - 1];
}

/**
 * The row of the table `SCOPE` for the current season; before the first season, that of the first. Seasons after the
 * last row repeat it.
 */
export function seasonRow({ season }: Pick<GameServer, 'season'>): Row<'SCOPE'> {
  return row('SCOPE', season?.issue ?? 1) ?? [...table('SCOPE').values()].at(-1)!;
}

type Clock = Pick<GameServer, 'now' | 'openedAt' | 'world'>;

/** The current season by the calendar; between two seasons, the last one. With `later` 1, the season after that one. */
function byCalendar({ now, openedAt }: Clock, later = 0): Season {
  const { param, time: length } = row('ACTIVITY_PLAN', SEASON_PLAN)!;
  const [firstDay, daysBetween] = param.split(',').map(Number);
  const firstStart = midnight(openedAt) + GAME_DAY_START + firstDay * DAY;
  const seasonsBefore = Math.floor((now - firstStart) / (daysBetween * DAY)) + later;
  const start = firstStart + seasonsBefore * daysBetween * DAY;
  return { issue: seasonsBefore + 1, start, end: start + length };
}

/**
 * The current season, or the last one. Null before the first, and after a developer has ended the season. If a
 * developer has started one since the last season of the calendar, that one counts.
 */
export function seasonAt(clock: Clock): Season | null {
  const startByHand = seenByHand(clock)[SEASON_PLAN];
  const wasEndedByHand = startByHand === ENDED_BY_HAND;
  if (wasEndedByHand) return null;
  const calendarSeason = byCalendar(clock);
  if (startByHand > calendarSeason.start) return seasonByHand(startByHand, calendarSeason);
  // Before the first season of the calendar, `issue` is 0 or less.
  return calendarSeason.issue > 0 ? calendarSeason : null;
}

/** A season that a developer has started. Its number follows that of the last season, and its length is the same. */
function seasonByHand(startByHand: number, { issue, start, end }: Season): Season {
  const lastIssue = Math.max(0, issue);
  const length = end - start;
  return { issue: lastIssue + 1, start: startByHand, end: startByHand + length };
}

export const nextSeason = (clock: Clock): Season => byCalendar(clock, 1);

/** Starts a season now, independent of the calendar. */
export function startSeason(server: Clock): void {
  startedByHand(server)[SEASON_PLAN] = Math.floor(server.now);
}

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
  const { time: length } = row('ACTIVITY_PLAN', THRONE_PLAN)!;
  // A developer can also start a war, by command.
  const startByHand = midnight(seenByHand(server)[THRONE_PLAN] ?? 0);
  const isOver = time >= startByHand + length;
  return isOver ? regularThroneWar(server, time) : startByHand;
}

/** Midnight at the start of the regular throne war that is on at `now`, or of the next one. Seasons have none. */
function regularThroneWar(server: War, now: number): number {
  const { param, time: length } = row('ACTIVITY_PLAN', THRONE_PLAN)!;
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

/** The number of the last season whose result the player has seen. */
export const lastResultSeen = (player: Player) => player.slice('season', () => ({ seen: 0 }));

export const isSeasonOn = ({ season, now }: Pick<GameServer, 'season' | 'now'>): boolean =>
  !!season && now >= season.start && now < season.end;

/**
 * The fields of the login reply about the season: the current one, or whether the result of the last one is still to be
 * shown. The names of all servers are always included, since the field map shows them at any time.
 */
export function seasonAtLogin({ season, now }: GameServer, player: Player) {
  const isOn = !!season && isSeasonOn({ season, now });
  const issue = isOn ? season.issue : 0;
  const serverText = (id: number) => `${issue}|${RIVALS[id].name}|${flagOf(id)}`;
  const fourwarInfo = Object.fromEntries(Object.keys(RIVALS).map((id) => [id, serverText(Number(id))]));
  if (isOn) return { scope: CROSS_SERVER, fourwartime: season.start, fourwarInfo };
  const isOver = !!season && now >= season.end;
  return { fourwarInfo, crossShowState: isOver && lastResultSeen(player).seen < season.issue };
}
