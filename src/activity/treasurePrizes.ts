import type { ActivityInfo } from './ActivityInfo';
import { firstRows } from './activityRows';
import { getRelChapterId } from './treasureGround';

/** A prize of the chapter `type`. */
export interface Prize {
  id: number;
  type: number;
  grade: number;
  rewards: string;
}

/** Column `grade` of a chapter's best prize. */
export const BEST_GRADE = 1;

/** The prizes of all chapters. */
export function prizesOf(activity: ActivityInfo): Prize[] {
  const rows = firstRows<Prize>(activity, activity.worldLv);
  return rows.map((prize) => ({ ...prize, rewards: activity.filled(prize.rewards) }));
}

/** Number of the last chapter that is open to the player, and of all chapters. */
export function chaptersOf(activity: ActivityInfo, prizes: readonly Prize[]): { lastOpen: number; count: number } {
  const count = new Set(prizes.map(({ type }) => type)).size;
  // `floor` is the last chapter whose best prize the player has found.
  return { lastOpen: Math.min((activity.mapOtherInfo.floor ?? 0) + 1, count), count };
}

/** Whether the player has not yet dug at all spots of a chapter. A chapter has one spot for each prize. */
export function hasSpotsLeft({ mapItem: dugSpots }: ActivityInfo, prizes: readonly Prize[], chapter: number): boolean {
  const prizesOfChapter = prizes.filter(({ type }) => type === chapter);
  return prizesOfChapter.some((_prize, index) => !dugSpots.has(getRelChapterId(chapter, index + 1)));
}
