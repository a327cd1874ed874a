// Rules of the daily sign-in that the client and the server share

export const DAYS_PER_CYCLE = 7;

/** Type of the items that a second claim on the same day does not bring again. */
export const ONCE_ONLY_ITEM = 15;

/** Whether the player can claim today's reward a second time. */
export enum SecondClaim {
  AFTER_RECHARGE,
  NOW,
  DONE,
}
