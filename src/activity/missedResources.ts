// Resources that game features would have produced while the player was away. He can claim half of them for free, and
// the rest for a price.

/** What the player has claimed of the resources of a feature: nothing, the free half, or all. */
export enum GETBACK_STATUS {
  NOT_GET,
  FREE_GET,
  MONEY_GET,
}

export interface GetBackItemInfo {
  /** Id of the feature. */
  functionId: number;
  /** All missed resources of the feature, as "type:id:count". */
  resoucesArr: string[];
  status: GETBACK_STATUS;
}

/** What the player has claimed: the resources of one feature, or with `functionId` 0 those of all features. */
export interface Claim {
  functionId: number;
  isFree: boolean;
}

/**
 * Resources that a claim for one feature brings. Of 5 wood, the free claim brings 2, and a later paid claim 3. A player
 * who pays first gets all 5 at once.
 */
export function fetched({ resoucesArr, status }: GetBackItemInfo, isFree: boolean): string[] {
  const isFreeHalfClaimed = status === GETBACK_STATUS.FREE_GET;
  return resoucesArr.flatMap((resource) => {
    const [type, id, count] = resource.split(':').map(Number);
    const freeHalf = Math.floor(count / 2);
    const unclaimed = isFreeHalfClaimed ? count - freeHalf : count;
    const broughtCount = isFree ? freeHalf : unclaimed;
    return broughtCount ? [`${type}:${id}:${broughtCount}`] : [];
  });
}

/** The resources that a claim brings, for one feature or for all. `newStatusOf` returns the state after the claim. */
export function rewardsOfClaim(
  { functionId, isFree }: Claim,
  features: readonly GetBackItemInfo[],
  newStatusOf: (feature: GetBackItemInfo) => GETBACK_STATUS,
): string[] {
  // A claim for all features leaves out those that were claimed before: their state stays the same.
  const isClaimed = (feature: GetBackItemInfo) =>
    functionId ? functionId === feature.functionId : newStatusOf(feature) > feature.status;
  return features.filter(isClaimed).flatMap((feature) => fetched(feature, isFree));
}
