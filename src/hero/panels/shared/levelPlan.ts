/** A movement of the experience bar. `msUntilStart` and `msUntilEmpty` count from the start of the animation. */
export interface Fill {
  /** When the bar is emptied before this movement. */
  msUntilEmpty?: number;
  msUntilStart: number;
  durationMs: number;
  /** Whether the bar fills to its end. If not, it stops at the unit's current experience. */
  fillsBar?: boolean;
  hasSound?: boolean;
}

const MS_PER_LEVEL = 200;

/** The unit has gained experience, but no level. */
const SAME_LEVEL: readonly Fill[] = [{ msUntilStart: 0, durationMs: 500 }];
/** The player has raised the unit by one level. */
const ONE_LEVEL: readonly Fill[] = [
  { msUntilStart: 0, durationMs: 500, fillsBar: true },
  { msUntilEmpty: 500, msUntilStart: 510, durationMs: 500 },
];
/** The player has asked for all possible levels, and the unit has gained one. */
const ONE_QUICK_LEVEL: readonly Fill[] = [
  { msUntilStart: 50, durationMs: 100, fillsBar: true, hasSound: true },
  { msUntilEmpty: 150, msUntilStart: 160, durationMs: 35 },
];
/**
 * The movement of `ONE_QUICK_LEVEL`, but up to the highest level. The bar stays full there, so it does not begin anew.
 */
const QUICK_TOP_LEVEL: readonly Fill[] = [{ msUntilStart: 100, durationMs: 50 }];

/**
 * The movements of the experience bar after a unit has gained `levels`. They are quicker if the player asked for all
 * possible levels (`allLevels`).
 */
export function levelPlan(levels: number, allLevels: boolean, atTop: boolean): readonly Fill[] {
  if (!levels) return SAME_LEVEL;
  if (!allLevels) return ONE_LEVEL;
  if (levels !== 1) return quickPlan(levels);
  return atTop ? QUICK_TOP_LEVEL : ONE_QUICK_LEVEL;
}

/** A quick movement for each of several levels. The last one stops at the unit's current experience. */
function quickPlan(levels: number): Fill[] {
  return Array.from({ length: levels }, (_, i) => {
    const levelStart = i * MS_PER_LEVEL;
    const msUntilEmpty = i ? levelStart : undefined;
    const isLastLevel = i === levels - 1;
    if (isLastLevel) return { msUntilEmpty, msUntilStart: levelStart + 100, durationMs: 50 };
    return { msUntilEmpty, msUntilStart: levelStart + 50, durationMs: 100, fillsBar: true, hasSound: true };
  });
}

/** Milliseconds in which the shown level counts up. */
export function countingTime(levels: number, allLevels: boolean): number {
  return allLevels ? MS_PER_LEVEL * levels : 1000;
}
