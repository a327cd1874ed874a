import { splitList } from '../../core/splitList';

/** Chapters, stages and star boxes of the trials of heroes; the game server keeps these rules too. */

export const STAGES = 5;
export const MOST_STARS = 3;

export const chapterOf = (stage: number): number => Math.floor(stage / 100);
export const stageOf = (chapter: number, place: number): number => chapter * 100 + place;
export const stagesOf = (chapter: number): number[] =>
  Array.from({ length: STAGES }, (_, i) => stageOf(chapter, i + 1));

/** Stars by stage; a stage that was never won has none. */
export type Stars = Readonly<Record<number, number | undefined>>;

export const starsOf = (chapter: number, stars: Stars): number =>
  stagesOf(chapter).reduce((sum, stage) => sum + (stars[stage] ?? 0), 0);

interface Chapter {
  id: number;
  userLv: number;
}

/** A chapter opens at a level, when the one before is won to its end. */
export function isChapterOpen({ id, userLv }: Chapter, level: number, stars: Stars): boolean {
  return level >= userLv && (id === 1 || !!stars[stageOf(id - 1, STAGES)]);
}

export function isStageOpen(stage: number, chapter: Chapter | undefined, level: number, stars: Stars): boolean {
  return !!chapter && isChapterOpen(chapter, level, stars) && (stage % 100 === 1 || !!stars[stage - 1]);
}

export interface StarBox {
  stars: number;
  reward: string;
}

/** "5=reward|10=reward" */
export function starBoxes(cell: unknown): StarBox[] {
  return splitList(cell, '|')
    .map((entry) => {
      const [stars, reward] = entry.split('=');
      return { stars: Number(stars), reward };
    })
    .sort((a, b) => a.stars - b.stars);
}

/** Boxes that the stars have reached and nobody has opened yet. */
export function waitingBoxes(cell: unknown, stars: number, claimed: readonly number[]): StarBox[] {
  return starBoxes(cell).filter((box) => box.stars <= stars && !claimed.includes(box.stars));
}
