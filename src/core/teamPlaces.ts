/** Number of positions in a team's formation, and limits for the number of heroes on them. */
export const TEAM_PLACES = 6;
export const MAX_TEAM_HEROES = 5;
export const MIN_TEAM_HEROES = 1;

/** Indexes of the positions in a team's front row and back row. */
const FRONT = [0, 1, 2];
const BACK = [3, 4, 5];
/** The positions in the order in which a hero of the front row or of the back row takes them. */
export const FRONT_FIRST = [...FRONT, ...BACK];
export const BACK_FIRST = [...BACK, ...FRONT];

/** The `type` of heroes in the hero table who fight in the front row. */
export const CLOSE_FIGHTER = 1;
/** The `job` of guards in the hero table. */
export const GUARD_JOB = 1;

/**
 * Moves guards from the back row to the front row. Each guard changes places with the last hero in the front row who is
 * not a guard.
 */
export function guardsToFront<T>(places: T[], isGuard: (who: T) => boolean): void {
  for (const back of BACK) {
    const front = FRONT.findLast((place) => !isGuard(places[place]));
    if (front === undefined) return;
    if (isGuard(places[back])) [places[front], places[back]] = [places[back], places[front]];
  }
}
