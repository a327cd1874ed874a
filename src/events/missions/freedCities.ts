/** State of the reward for freeing a city, as the player sees it. */
export enum Claim {
  OCCUPIED,
  CLAIMABLE,
  TAKEN,
  FOREIGN,
}

/** Who has freed a city from the computer players, and who has claimed the reward for that. */
interface Liberation {
  isLiberate(): boolean;
  mapRewardUids: ReadonlySet<number>;
  nKillPlayerUid: number;
  nKillFactionUid: number;
}

/** The reward for freeing a city belongs to the player who has freed it, and to all members of his legion. */
export function claimOf(freed: Liberation, player: number, legion: number): Claim {
  if (!freed.isLiberate()) return Claim.OCCUPIED;
  if (freed.mapRewardUids.has(player)) return Claim.TAKEN;
  const isOwnDeed = freed.nKillPlayerUid === player;
  const isDeedOfLegion = freed.nKillFactionUid > 0 && freed.nKillFactionUid === legion;
  return isOwnDeed || isDeedOfLegion ? Claim.CLAIMABLE : Claim.FOREIGN;
}

const ORDER: Record<Claim, number> = {
  [Claim.CLAIMABLE]: 0,
  [Claim.OCCUPIED]: 1,
  [Claim.TAKEN]: 2,
  [Claim.FOREIGN]: 2,
};

/** Sorts cities: first those with a reward to claim, then those that are not free yet. */
export const byClaim =
  (claimState: (city: number) => Claim) =>
  (a: number, b: number): number =>
    ORDER[claimState(a)] - ORDER[claimState(b)] || a - b;
