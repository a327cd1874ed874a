import { splitList } from '../../core/splitList';

/** Rules of the hero trials, shared with the game server. */

export const STAGES = 5;

/** Name of a battle. The heroes of the enemy depend on it, see `drawHeroes`. */
export const fightOf = (stage: number): string => `trial${stage}`;
export const chapterOf = (stage: number): number => Math.floor(stage / 100);
export const stageOf = (chapter: number, place: number): number => chapter * 100 + place;
export const stagesOf = (chapter: number): number[] =>
  Array.from({ length: STAGES }, (_, i) => stageOf(chapter, i + 1));

/** Number of stars by id of the stage (battle); undefined for stages that were never won. */
export type Stars = Readonly<Record<number, number | undefined>>;

export const starsOf = (chapter: number, stars: Stars): number =>
  stagesOf(chapter).reduce((sum, stage) => sum + (stars[stage] ?? 0), 0);

interface Chapter {
  id: number;
  userLv: number;
}

/** A chapter is unlocked at a player level, and only after the last battle of the previous chapter was won. */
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

/** Reads the chests of a chapter from "5=reward|10=reward". */
export function starBoxes(cell: unknown): StarBox[] {
  return splitList(cell, '|')
    .map((entry) => {
      const [stars, reward] = entry.split('=');
      return { stars: Number(stars), reward };
    })
    .sort((a, b) => a.stars - b.stars);
}

/** Chests that can be claimed. */
export function waitingBoxes(cell: unknown, stars: number, claimed: readonly number[]): StarBox[] {
  return starBoxes(cell).filter((box) => box.stars <= stars && !claimed.includes(box.stars));
}
