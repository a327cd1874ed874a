// Status of a reward in tasks, missions and activities, as clients read it

/** The player has not reached the goal yet. For offers: they can be bought. */
export const OPEN = 0;
export const CLAIMABLE = 1;
export const TAKEN = 2;

/** Status of a reward that the player can claim once, after he has reached its goal. */
export function rewardStatus(isTaken: boolean, isReached: boolean): number {
  if (isTaken) return TAKEN;
  return isReached ? CLAIMABLE : OPEN;
}
