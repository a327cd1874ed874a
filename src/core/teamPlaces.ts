/** Places on the board, and how many heroes may stand there. */
export const PLACES = 6;
export const MOST_HEROES = 5;
export const LEAST_HEROES = 1;
