import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';

/** The day's rewards for kills: in city wars and on the field map. The server knows them by 1 and 2. */
export type KillKind = 1 | 2;
export type KillRow = RowOf<'FactionKillReward'>;

export const KILL_TASKS = {
  1: {
    table: TemplateReader.FACTION_KILL_REWARD,
    gate: FunctionManageIdx.MAP_CITY_FIGHTING,
    score: 'citywarScore',
    taken: 'citywarIndex',
    ranking: 'citywarRankData',
    event: '城战任务',
    scoreText: 105653,
    killsText: 105649,
    titleText: 105651,
    award: GameDataConfig.RANK_AWARD_TYPE_29,
  },
  2: {
    table: TemplateReader.BATTLE_KILL_REWARD,
    gate: FunctionManageIdx.RMAP,
    score: 'battlefieldScore',
    taken: 'battlefieldIndex',
    ranking: 'battlefieldRankData',
    event: '战场任务',
    scoreText: 105654,
    killsText: 105650,
    titleText: 105652,
    award: GameDataConfig.RANK_AWARD_TYPE_30,
  },
} as const;

export const killRows = (kind: KillKind): readonly KillRow[] =>
  TemplateReader.getTemplateArray(KILL_TASKS[kind].table) as readonly KillRow[];

/** "101,102"; after the first claim of a day it begins with a comma. */
export const takenIds = (text: string): number[] => splitList(text).map(Number);

/** Reached goals first, then those ahead, then the taken ones; of the locked ones only the next. */
export function listedKillRows(
  rows: readonly KillRow[],
  score: number,
  taken: readonly number[],
  level: number,
): KillRow[] {
  const isLocked = (row: KillRow) => row.lv > level;
  const listed = rows.filter((row, at) => !isLocked(row) || (at > 0 && !isLocked(rows[at - 1])));
  const group = (row: KillRow) => (taken.includes(row.id) ? 2 : row.num <= score && !isLocked(row) ? 0 : 1);
  return [0, 1, 2].flatMap((wanted) => listed.filter((row) => group(row) === wanted));
}
