/** How a chapter stands on the reward track. */
export enum ChapterState {
  AHEAD,
  CLAIMED,
  CLAIMABLE,
  HERE,
}

export const GROUP = 5;

/** `isDone`: the current chapter lacks nothing but the claim of its last mission. */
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

/** The chapter around which the track opens. */
export function startIndex(states: readonly ChapterState[]): number {
  return Math.max(
    0,
    states.findIndex((state) => state === ChapterState.CLAIMABLE || state === ChapterState.HERE),
  );
}

/** Where the hero stands within a group: at the first award to claim, else at the last that is claimed. */
export function standIndex(group: readonly ChapterState[]): number {
  const end = group.findIndex((state) => state !== ChapterState.CLAIMED);
  if (end < 0) return group.length - 1;
  return group[end] === ChapterState.CLAIMABLE ? end : Math.max(0, end - 1);
}
