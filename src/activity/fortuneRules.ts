/** Item ids of the five fortune cards. A player combines one of each into the item `FORTUNE`. */
export const FORTUNE_CARDS = [20108, 20109, 20110, 20111, 20112] as const;
export const FORTUNE = 20107;
