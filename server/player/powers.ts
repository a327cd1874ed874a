/** The power of a player of this level who plays every day. Enemies that grow with the player are measured by it. */
export const fairPower = (level: number): number => 30_000 + 9_700 * level;
