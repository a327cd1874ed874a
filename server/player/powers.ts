/** The power that a player of this level has if he plays every day. The power of many enemies is a share of it. */
export const fairPower = (level: number): number => 30_000 + 9_700 * level;
