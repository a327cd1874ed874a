/** What a lord who plays every day is worth at a level: enemies that grow with the player are measured by it. */
export const fairPower = (level: number): number => 30_000 + 9_700 * level;
