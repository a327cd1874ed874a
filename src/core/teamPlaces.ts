/** Places on the board, and how many heroes may stand there. */
export const TEAM_PLACES = 6;
export const MAX_TEAM_HEROES = 5;
export const MIN_TEAM_HEROES = 1;

/** The first three places are the front. */
const FRONT = [0, 1, 2];
const BACK = [3, 4, 5];

/** What a row of the heroes says of a guard. */
export const GUARD_JOB = 1;

/** Where others have filled the front, a guard in the back changes places with the last of them. */
export function guardsToFront<T>(places: T[], isGuard: (who: T) => boolean): void {
  for (const back of BACK) {
    const front = FRONT.findLast((place) => !isGuard(places[place]));
    if (front === undefined) return;
    if (isGuard(places[back])) [places[front], places[back]] = [places[back], places[front]];
  }
}
