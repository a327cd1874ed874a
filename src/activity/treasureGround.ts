/** Key of a spot. Chapters and spots are counted from 1. */
export const getRelChapterId = (chapter: number, spot: number): number => 10000 + 100 * chapter + spot;
/** Whether the row is a spot. The other rows are tasks and offers. */
export const isSpot = (key: number): boolean => Math.floor(key / 10000) === 1;
export const chapterOf = (key: number): number => Math.floor((key % 10000) / 100);
