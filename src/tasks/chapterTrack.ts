/** State of a chapter on the road with the big awards. `HERE` is the chapter that the player must complete next. */
export enum ChapterState {
  AHEAD,
  CLAIMED,
  CLAIMABLE,
  HERE,
}

export const CHAPTERS_PER_GROUP = 5;

/** `isDone`: everything in the current chapter is claimed except its last mission, which can be claimed. */
export function chapterState(
  chapter: number,
  current: number,
  claimed: readonly number[],
  isDone: boolean,
): ChapterState {
  if (claimed.includes(chapter)) return ChapterState.CLAIMED;
  if (chapter < current || (chapter === current && isDone)) return ChapterState.CLAIMABLE;
  return chapter === (isDone ? current + 1 : current) ? ChapterState.HERE : ChapterState.AHEAD;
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
  const end = group.findIndex((state) => state !== ChapterState.CLAIMED);
  if (end < 0) return group.length - 1;
  return group[end] === ChapterState.CLAIMABLE ? end : Math.max(0, end - 1);
}
