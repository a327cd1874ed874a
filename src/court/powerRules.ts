/** Number of the king's post at court. */
export const KING = 1;

/** Id of the first power level of a post at court. The ids of the higher levels follow it. */
export const firstPower = (post: number): number => 100 * post + 1;
