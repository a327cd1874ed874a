import type { ActivityInfo } from './ActivityInfo';
import { firstRows } from './activityRows';
import { getRelChapterId } from './treasureGround';

export interface Prize {
  id: number;
  chapter: number;
  /** `BEST_GRADE` for the best prize of the chapter. */
  grade: number;
  rewards: string;
}

export const BEST_GRADE = 1;

type PrizeRow = Omit<Prize, 'chapter'> & { type: number };

/** The prizes of all chapters. */
export function prizesOf(activity: ActivityInfo): Prize[] {
  const rows = firstRows<PrizeRow>(activity, activity.worldLv);
  return rows.map(({ id, type: chapter, grade, rewards }) => ({
    id,
    chapter,
    grade,
    rewards: activity.filled(rewards),
  }));
}

/** Number of the last chapter that is open to the player, and of all chapters. */
export function chaptersOf(activity: ActivityInfo, prizes: readonly Prize[]): { lastOpen: number; count: number } {
  const count = new Set(prizes.map(({ chapter }) => chapter)).size;
  // `floor` is the last chapter whose best prize the player has found.
  return { lastOpen: Math.min((activity.mapOtherInfo.floor ?? 0) + 1, count), count };
}

/** Whether the player has not yet dug at all spots of a chapter. A chapter has one spot for each prize. */
export function hasSpotsLeft({ mapItem: dugSpots }: ActivityInfo, prizes: readonly Prize[], chapter: number): boolean {
  const prizesOfChapter = prizes.filter((prize) => prize.chapter === chapter);
  return prizesOfChapter.some((_prize, index) => !dugSpots.has(getRelChapterId(chapter, index + 1)));
}
