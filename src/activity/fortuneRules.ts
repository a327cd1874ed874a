/** Item ids of the five cards that are combined into a `FORTUNE`. */
export const FORTUNE_CARDS = [20108, 20109, 20110, 20111, 20112] as const;
export const FORTUNE = 20107;
