// The treasure hunt has several chapters, and a chapter has ten spots where the player can dig for prizes. The best
// prize of a chapter opens the next chapter.
//
// A spot has a key: 10203 is spot 3 of chapter 2. The activity's `mapItem` contains the spots where the player has dug,
// with the id of the prize in `proc`.

/** Key of a spot (place where the player digs) in the treasure hunt. Chapters and spots are counted from 1. */
export const getRelChapterId = (chapter: number, spot: number): number => 10000 + 100 * chapter + spot;
/** Whether the row is a spot where the player can dig. The other rows of the treasure hunt are tasks and offers. */
export const isSpot = (key: number): boolean => Math.floor(key / 10000) === 1;
/** Chapter of a spot. */
export const chapterOf = (key: number): number => Math.floor((key % 10000) / 100);
