/** State of the reward for freeing a city, as the player sees it. */
export enum Claim {
  OCCUPIED,
  CLAIMABLE,
  TAKEN,
  FOREIGN,
}

interface Liberation {
  isLiberate(): boolean;
  mapRewardUids: ReadonlySet<number>;
  nKillPlayerUid: number;
  nKillFactionUid: number;
}

export function claimOf(freed: Liberation, player: number, legion: number): Claim {
  if (!freed.isLiberate()) return Claim.OCCUPIED;
  if (freed.mapRewardUids.has(player)) return Claim.TAKEN;
  const isHis = freed.nKillPlayerUid === player || (freed.nKillFactionUid > 0 && freed.nKillFactionUid === legion);
  return isHis ? Claim.CLAIMABLE : Claim.FOREIGN;
}

const ORDER: Record<Claim, number> = {
  [Claim.CLAIMABLE]: 0,
  [Claim.OCCUPIED]: 1,
  [Claim.TAKEN]: 2,
  [Claim.FOREIGN]: 2,
};

/** Sorts cities: first those with a reward to claim, then those that are not free yet. */
export const byClaim =
  (claim: (city: number) => Claim) =>
  (a: number, b: number): number =>
    ORDER[claim(a)] - ORDER[claim(b)] || a - b;
