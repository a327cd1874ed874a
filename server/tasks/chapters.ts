import { DAY, GAME_DAY_START, midnight } from '../../src/core/day';
import { splitList } from '../../src/core/splitList';
import type { GameServer } from '../core/GameServer';
import { existingRow, type Row, table } from '../core/tables';

// The chapters of the missions that all players of a server share. Each begins and ends a fixed number of days after
// the opening of the server.

export type Mission = Row<'SERVER_MISSION'>;

export interface Chapter {
  id: number;
  /** Column `type` of `ServerChapter`. By this number, clients find the start and end of the chapter. */
  type: number;
  start: number;
  end: number;
  missions: Mission[];
  rewards: string;
}

let calendar: { openedAt: number; chapters: Chapter[] } | null = null;

/**
 * The chapters of shared missions. Each has its days after the opening of the server. Kept in memory, since every
 * player needs them several times a day.
 */
export function chaptersOf({ openedAt }: Pick<GameServer, 'openedAt'>): Chapter[] {
  if (calendar?.openedAt === openedAt) return calendar.chapters;
  const firstDay = midnight(openedAt) + GAME_DAY_START;
  const chapters = [...table('ServerChapter').values()].map(
    ({ id, type, day, days, chapterreward: missionIds, rewards }) => ({
      id,
      type,
      rewards,
      start: firstDay + day * DAY,
      end: firstDay + (day + days) * DAY,
      missions: splitList(missionIds).map((missionId) => existingRow('SERVER_MISSION', missionId)),
    }),
  );
  calendar = { openedAt, chapters };
  return chapters;
}

export const begunChapters = (server: GameServer) => chaptersOf(server).filter(({ start }) => start <= server.now);
export const chapterOf = (server: GameServer, mission: number) =>
  begunChapters(server).find(({ missions }) => missions.some(({ id }) => id === mission));
