import { DAY, GAME_DAY_START, midnight } from '../../src/core/day';
import { ENDED_BY_HAND, startedByHand, seenByHand } from './byHand';
import type { GameServer } from './GameServer';
import type { Player } from './Player';
import { existingRow, type Row, row, table } from './tables';
import { RIVALS, flagOf } from './rivals';

// The seasons, in which this server competes with three others. They follow the calendar, but developers can start and
// end them.

/** A period in which this server competes with three others. `start` and `end` are in server seconds. */
export interface Season {
  issue: number;
  start: number;
  end: number;
}

export type Clock = Pick<GameServer, 'now' | 'openedAt' | 'world'>;

// The current and the next season

/** Id of the seasons in the table `ACTIVITY_PLAN`. */
const SEASON_PLAN = 81;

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

/** The current season by the calendar; between two seasons, the last one. With `later` 1, the season after that one. */
function byCalendar({ now, openedAt }: Clock, later = 0): Season {
  const { param, time: length } = existingRow('ACTIVITY_PLAN', SEASON_PLAN);
  const [firstDay, daysBetween] = param.split(',').map(Number);
  const firstStart = midnight(openedAt) + GAME_DAY_START + firstDay * DAY;
  const seasonsBefore = Math.floor((now - firstStart) / (daysBetween * DAY)) + later;
  const start = firstStart + seasonsBefore * daysBetween * DAY;
  return { issue: seasonsBefore + 1, start, end: start + length };
}

/** A season that a developer has started. Its number follows that of the last season, and its length is the same. */
function seasonByHand(startByHand: number, { issue, start, end }: Season): Season {
  const lastIssue = Math.max(0, issue);
  const length = end - start;
  return { issue: lastIssue + 1, start: startByHand, end: startByHand + length };
}

export const nextSeason = (clock: Clock): Season => byCalendar(clock, 1);

export const isSeasonOn = ({ season, now }: Pick<GameServer, 'season' | 'now'>): boolean =>
  !!season && now >= season.start && now < season.end;

/** Starts a season now, independent of the calendar. */
export function startSeason(server: Clock): void {
  startedByHand(server)[SEASON_PLAN] = Math.floor(server.now);
}

// Rules and names for clients

/**
 * The row of the table `SCOPE` for the current season; before the first season, that of the first. Seasons after the
 * last row repeat it.
 */
export function seasonRow({ season }: Pick<GameServer, 'season'>): Row<'SCOPE'> {
  return row('SCOPE', season?.issue ?? 1) ?? [...table('SCOPE').values()].at(-1)!;
}

const CROSS_SERVER = 1;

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

/** The number of the last season whose result the player has seen. */
export const lastResultSeen = (player: Player) => player.slice('season', () => ({ seen: 0 }));
