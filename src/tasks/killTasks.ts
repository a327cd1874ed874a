import { KillKind } from './KillKind';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';

/** A goal for the number of enemy soldiers killed in a day, with its reward. */
export type KillRow = RowOf<'FactionKillReward'>;

/** `score`, `taken` and `ranking` are the fields of `CityWarAndBattleData` for this kind. */
export const KILL_TASKS = {
  [KillKind.CITY_WAR]: {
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
  [KillKind.FIELD_MAP]: {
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

/**
 * Ids from a text such as "101,102". After the first claim of a day, the text begins with a comma, which `splitList`
 * ignores.
 */
export const takenIds = (text: string): number[] => splitList(text).map(Number);

/**
 * Sorts the goals: claimable, not reached, claimed. Of the goals above the player's level, only the next one is listed.
 */
export function listedKillRows(
  goals: readonly KillRow[],
  kills: number,
  claimedIds: readonly number[],
  playerLevel: number,
): KillRow[] {
  const isLocked = (goal: KillRow) => goal.lv > playerLevel;
  const listed = goals.filter((goal, i) => {
    const followsUnlocked = i > 0 && !isLocked(goals[i - 1]);
    return !isLocked(goal) || followsUnlocked;
  });
  const claimed = listed.filter((goal) => claimedIds.includes(goal.id));
  const unclaimed = listed.filter((goal) => !claimed.includes(goal));
  const isClaimable = (goal: KillRow) => goal.num <= kills && !isLocked(goal);
  return [...unclaimed.filter(isClaimable), ...unclaimed.filter((goal) => !isClaimable(goal)), ...claimed];
}
