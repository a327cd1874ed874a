const PERCENT_ADDED = 30;
const HIGHEST_PERCENT = 99;

/**
 * Percentage of players who have reached a goal. The result is raised by `PERCENT_ADDED` and limited to
 * `HIGHEST_PERCENT`, so it is never 0 or 100.
 */
export const passedShare = (count: number, all: number): number =>
  Math.floor(Math.min((count / Math.max(1, all)) * 100 + PERCENT_ADDED, HIGHEST_PERCENT));
