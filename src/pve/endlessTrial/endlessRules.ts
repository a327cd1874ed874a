/** The endless trial; the game server keeps these rules too. */

export const PAGE = 10;
export const BATTLE = 1;
export const BOX = 2;

/** "slot|reward" of a stage that is shown from afar. */
export function milestoneOf(cell: unknown): { slot: number; reward: string } {
  const [slot, reward = ''] = String(cell).split('|');
  return { slot: Number(slot), reward };
}

/** What can be turned to from the page of a stage: the first one on it, and where the pages end. */
export function pagesOf(stage: number, best: number, count: number): { first: number; end: number } {
  return {
    first: Math.floor(Math.max(stage - 1, 0) / PAGE) * PAGE,
    end: Math.min((Math.floor(best / PAGE) + 3) * PAGE, count),
  };
}

/** The three milestones that lie ahead, the last of which is not behind the player. */
export function findStageAry<T extends { id: number; bigReward_show: unknown }>(rows: readonly T[], best: number): T[] {
  const last = rows.findIndex((row) => row.id >= best && milestoneOf(row.bigReward_show).slot === 3);
  return last < 0 ? [] : rows.slice(last - 2, last + 1);
}

/** How many elite stages are open, which is also the number of the last one. */
export function openElites(
  rows: readonly { userLv: number; shilianNum: number }[],
  won: number,
  level: number,
  best: number,
): number {
  const next = rows[Math.min(rows.length - 1, won)];
  const isOpen = !!next && level >= next.userLv && best >= next.shilianNum;
  return Math.min(rows.length, won + Number(isOpen));
}
