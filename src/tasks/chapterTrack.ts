/** State of a chapter on the road with the big awards. `HERE` is the chapter that the player must complete next. */
export enum ChapterState {
  AHEAD,
  CLAIMED,
  CLAIMABLE,
  HERE,
}

export const CHAPTERS_PER_GROUP = 5;

/**
 * State of a chapter's big award. Once the player has completed all missions of the current chapter, he can claim its
 * award, and the next chapter counts as the current one.
 */
export function chapterState(
  chapter: number,
  currentChapter: number,
  claimedChapters: readonly number[],
  isCurrentCompleted: boolean,
): ChapterState {
  if (claimedChapters.includes(chapter)) return ChapterState.CLAIMED;
  const chapterInProgress = isCurrentCompleted ? currentChapter + 1 : currentChapter;
  if (chapter < chapterInProgress) return ChapterState.CLAIMABLE;
  return chapter === chapterInProgress ? ChapterState.HERE : ChapterState.AHEAD;
}

/** Index of the first chapter that is claimable or must be completed next. The window with the awards opens at it. */
export function nextAwardIndex(states: readonly ChapterState[]): number {
  return Math.max(
    0,
    states.findIndex((state) => state === ChapterState.CLAIMABLE || state === ChapterState.HERE),
  );
}

/**
 * Index of the award at which the hero on the road stands: the first claimable one of the group, otherwise the last
 * claimed one.
 */
export function standIndex(group: readonly ChapterState[]): number {
  const firstUnclaimed = group.findIndex((state) => state !== ChapterState.CLAIMED);
  if (firstUnclaimed < 0) return group.length - 1;
  const lastClaimed = Math.max(0, firstUnclaimed - 1);
  return group[firstUnclaimed] === ChapterState.CLAIMABLE ? firstUnclaimed : lastClaimed;
}
