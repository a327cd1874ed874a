import { ComPublicData } from '../core/ComPublicData';

/** A spot of a chapter, both from 1. */
export const getRelChapterId = (chapter: number, spot: number): number => 10000 + 100 * chapter + spot;
export const chapterOf = (key: number): number => Math.floor((key % 10000) / 100);

/** For the windows that belong to the digging. */
export class ActivityTreasureData extends ComPublicData {
  activityId = 0;
  type = 0;
}
