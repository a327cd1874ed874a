/** Powers of a post are rows one after the other. */
export const firstPower = (post: number): number => 100 * post + 1;
