/** Id of the first power level of a post. The following levels have the following ids. */
export const firstPower = (post: number): number => 100 * post + 1;
