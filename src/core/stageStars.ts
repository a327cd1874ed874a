/** Most stars that a player can earn in a stage, whatever the mode. */
export const MOST_STARS = 3;
