import { DAY, DAY_TURN, midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { startedByHand, seenByHand } from './byHand';
import type { GameServer } from './GameServer';
import type { Player } from './Player';
import { row, setting } from './tables';
import { translate } from './translation';

/** Some time in which this server meets three others; from and to in server seconds. */
export interface Season {
  issue: number;
  start: number;
  end: number;
}

interface Rival {
  name: string;
  /** Beside this server's strength. */
  strength: number;
}

const CROSS_SERVER = 1;
/** The activity that lasts as long as a season. */
const PLAN = 81;
/** This server comes first; the others are only talked of. */
export const RIVALS: Record<number, Rival> = {
  1: { name: translate('Riverlands'), strength: 1 },
  2: { name: translate('Highmoor'), strength: 1.2 },
  3: { name: translate('Saltcoast'), strength: 0.9 },
  4: { name: translate('Ashvale'), strength: 0.7 },
};

/** "flag:sign:colour", the same in reports and on the maps of the wars. */
export function flagOf(realm: number): string {
  const flags = setting(Setting.SERVER_FLAGS).split(',');
  return flags[realm === 1 ? flags.length - 1 : realm - 1];
}

type Clock = Pick<GameServer, 'now' | 'openedAt' | 'world'>;

/** The season that comes `later` after the present one, or after the last. */
function byCalendar({ now, openedAt }: Clock, later = 0): Season {
  const { param, time } = row('ACTIVITY_PLAN', PLAN)!;
  const [first, every] = param.split(',').map(Number);
  const opening = midnight(openedAt) + DAY_TURN + first * DAY;
  const count = Math.floor((now - opening) / (every * DAY)) + later;
  const start = opening + count * every * DAY;
  return { issue: count + 1, start, end: start + time };
}

/** The season that goes on, or was the last; nothing before the first one. */
export function seasonAt(clock: Clock): Season | null {
  const season = byCalendar(clock);
  const started = seenByHand(clock)[PLAN];
  if (started && started > season.start)
    return { issue: Math.max(0, season.issue) + 1, start: started, end: started + season.end - season.start };
  return season.issue > 0 && started !== 0 ? season : null;
}

export const nextSeason = (clock: Clock): Season => byCalendar(clock, 1);

/** One begins now, whatever the calendar says. */
export function startSeason(server: Clock): void {
  startedByHand(server)[PLAN] = Math.floor(server.now);
}

/** Seconds after midnight at which the maps of the wars open. */
export const OPENS_AT = 20 * 3600;
/** Evenings on which all four servers meet at once. */
const GREAT_DAYS = [6, 13];
const isGreatDay = ({ start }: Season, time: number): boolean => GREAT_DAYS.includes(Math.floor((time - start) / DAY));

/** Who meets on the map of the king war; each contest has start areas of its own. */
export enum Contest {
  LEGIONS = 1,
  SERVERS,
  FOUR_SERVERS,
}

/** What is fought on an evening: in a season servers meet, on its great days all four for themselves. */
export function contestAt(season: Season | null | undefined, time: number): Contest {
  if (!season || time < season.start || time >= season.end) return Contest.LEGIONS;
  return isGreatDay(season, time) ? Contest.FOUR_SERVERS : Contest.SERVERS;
}

/** The activity with which legions fight for the throne. */
const THRONE = 82;
/** They do so on two evenings, one after the other. */
export const FINAL = 2;

type War = Clock & Pick<GameServer, 'season'>;

/** With which midnight the war for the throne begins that goes on at a time, or comes next. In a season there is none. */
export function throneWar(server: War, time = server.now): number {
  const { param, time: length } = row('ACTIVITY_PLAN', THRONE)!;
  const started = midnight(seenByHand(server)[THRONE] ?? 0);
  if (time < started + length) return started;
  const [first, every] = param.split(',').map((days) => Number(days) * DAY);
  const opening = midnight(server.openedAt) + first;
  const seasons = [server.season, nextSeason(server)];
  const isHeld = (start: number) => seasons.every((one) => contestAt(one, start + OPENS_AT) === Contest.LEGIONS);
  let start = opening + Math.max(0, Math.floor((time - opening) / every)) * every;
  while (time >= start + length || !isHeld(start)) start += every;
  return start;
}

/** What is fought on the evening that begins then; nothing where all rest. */
export function warAt(server: War, start: number): { contest: Contest; stage: number } | null {
  const contest = contestAt(server.season, start);
  if (contest !== Contest.LEGIONS) return { contest, stage: FINAL };
  const stage = Math.floor((start - throneWar(server, start)) / DAY) + 1;
  return stage === 1 || stage === FINAL ? { contest, stage } : null;
}

/** The season whose result a player has looked at last. */
export const seenResult = (player: Player) => player.slice('season', () => ({ seen: 0 }));

export const runs = ({ season, now }: Pick<GameServer, 'season' | 'now'>): boolean =>
  !!season && now >= season.start && now < season.end;

/** What a login tells of the season that runs, or of the result of the one that is over. The names of all servers stand on the wide land at any time. */
export function seasonAtLogin({ season, now }: GameServer, player: Player) {
  const isOn = !!season && runs({ season, now });
  const fourwarInfo = Object.fromEntries(
    Object.entries(RIVALS).map(([id, { name }]) => [id, `${isOn ? season.issue : 0}|${name}|${flagOf(Number(id))}`]),
  );
  if (isOn) return { scope: CROSS_SERVER, fourwartime: season.start, fourwarInfo };
  const isOver = !!season && now >= season.end;
  return { fourwarInfo, crossShowState: isOver && seenResult(player).seen < season.issue };
}
