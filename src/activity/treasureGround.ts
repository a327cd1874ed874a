/** A spot of a chapter, both from 1. */
export const getRelChapterId = (chapter: number, spot: number): number => 10000 + 100 * chapter + spot;
export const chapterOf = (key: number): number => Math.floor((key % 10000) / 100);
