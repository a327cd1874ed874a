/** Size of a draw: the player gets one or ten random rewards of a pool. */
export enum BuyType {
  ONE,
  TEN,
}

/** Number of rewards that a draw brings. */
export const rewardCountOf = (buyType: number): number => (buyType === BuyType.ONE ? 1 : 10);
