/** State of a chapter on the road with the big awards. `HERE` is the chapter that the player must complete next. */
export enum ChapterState {
  AHEAD,
  CLAIMED,
  CLAIMABLE,
  HERE,
}

export const CHAPTERS_PER_GROUP = 5;

/**
 * State of a chapter's big award. The award of the current chapter can already be claimed when only the claim of its
 * last mission is missing (`lacksOnlyFinalClaim`).
 */
export function chapterState(
  chapter: number,
  currentChapter: number,
  claimedChapters: readonly number[],
  lacksOnlyFinalClaim: boolean,
): ChapterState {
  if (claimedChapters.includes(chapter)) return ChapterState.CLAIMED;
  const chapterToComplete = lacksOnlyFinalClaim ? currentChapter + 1 : currentChapter;
  if (chapter < chapterToComplete) return ChapterState.CLAIMABLE;
  return chapter === chapterToComplete ? ChapterState.HERE : ChapterState.AHEAD;
}

/** Index of the first chapter that is claimable or must be completed next. The window with the awards opens at it. */
export function startIndex(states: readonly ChapterState[]): number {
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
