/**
 * One movement of the experience bar. Times are in milliseconds; `at` and `emptyAt` count from the start of the
 * animation.
 */
export interface Fill {
  /** When the bar is emptied before this movement. */
  emptyAt?: number;
  at: number;
  time: number;
  /** Whether the bar fills to its end. If not, it stops at the unit's current experience. */
  full?: boolean;
  sound?: boolean;
}

const MS_PER_LEVEL = 200;

/**
 * The movements of the experience bar after a unit has gained `levels`: slow for a single level, quick if the player
 * asked for all possible levels (`allLevels`). A movement begins `at` a time and lasts `time`, both in milliseconds. A
 * `full` one ends at the right edge; the bar is then emptied (`emptyAt`) for the next level.
 */
export function levelPlan(levels: number, allLevels: boolean, atTop: boolean): Fill[] {
  const hasOnlyExperience = !levels;
  if (hasOnlyExperience) return [{ at: 0, time: 500 }];
  if (!allLevels)
    return [
      { at: 0, time: 500, full: true },
      { emptyAt: 500, at: 510, time: 500 },
    ];
  if (levels !== 1) return quickPlan(levels);
  // The bar of the highest level is always full, so it need not begin anew.
  if (atTop) return [{ at: 100, time: 50 }];
  return [
    { at: 50, time: 100, full: true, sound: true },
    { emptyAt: 150, at: 160, time: 35 },
  ];
}

/** One quick movement for each of several levels. The last one stops at the unit's current experience. */
function quickPlan(levels: number): Fill[] {
  return Array.from({ length: levels }, (_, i) => {
    const start = i * MS_PER_LEVEL;
    const emptyAt = i ? start : undefined;
    const isLastLevel = i === levels - 1;
    if (isLastLevel) return { emptyAt, at: start + 100, time: 50 };
    return { emptyAt, at: start + 50, time: 100, full: true, sound: true };
  });
}

/** Milliseconds in which the shown level counts up. */
export function countingTime(levels: number, allLevels: boolean): number {
  return allLevels ? MS_PER_LEVEL * levels : 1000;
}
