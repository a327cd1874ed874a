/** Rules of the endless trial, shared with the game server. */

export const PAGE = 10;
export const BATTLE = 1;
export const BOX = 2;

/** Name of a battle. The heroes of the enemy depend on it, see `drawHeroes`. */
export const fightOf = (stage: number): string => `endless${stage}`;

/**
 * Reads "slot|reward", the special reward of a stage. `slot` is the place (1 to 3) in which the main window shows it.
 */
export function milestoneOf(cell: unknown): { slot: number; reward: string } {
  const [slot, reward = ''] = String(cell).split('|');
  return { slot: Number(slot), reward };
}

/**
 * `first` is the index of the first stage on the page that contains `stage`. `end` is the index after the last stage to
 * which the player can turn the pages.
 */
export function pagesOf(stage: number, best: number, count: number): { first: number; end: number } {
  return {
    first: Math.floor(Math.max(stage - 1, 0) / PAGE) * PAGE,
    end: Math.min((Math.floor(best / PAGE) + 3) * PAGE, count),
  };
}

/** The next three stages with a special reward, one for each of the three places in the main window. */
export function findStageAry<T extends { id: number; bigReward_show: unknown }>(rows: readonly T[], best: number): T[] {
  const lastOfThree = rows.findIndex((row) => row.id >= best && milestoneOf(row.bigReward_show).slot === 3);
  return lastOfThree < 0 ? [] : rows.slice(lastOfThree - 2, lastOfThree + 1);
}

/**
 * Number of unlocked elite battles: those that the player has won, and the next one if his level and his record in the
 * endless trial suffice.
 */
export function openElites(
  rows: readonly { userLv: number; shilianNum: number }[],
  won: number,
  level: number,
  record: number,
): number {
  const next = rows[won];
  const isNextOpen = !!next && level >= next.userLv && record >= next.shilianNum;
  return Math.min(rows.length, won + Number(isNextOpen));
}
