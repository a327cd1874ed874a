/** Pages of the window where players buy with money, as its record numbers them. */
export enum RechargeTab {
  GOLD = 1,
  CARDS,
  VIP,
  COLOUR_GOLD,
}
