// Rules of the wheel event that client and game server share.

/** Item that pays for one turn of the wheel. */
export const WHEEL_TOKEN = 20158;
/** Price of a missing token if the player pays for ten turns and has some tokens, but too few. */
export const GOLD_FOR_MISSING_TOKEN = 50;
/**
 * Value of `type` in the wheel's table for rewards that the player gets for a number of turns. Other rows are prizes on
 * the wheel.
 */
export const DRAW_REWARD = 2;
