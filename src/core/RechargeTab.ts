/** Pages of the window that sells for money, as its record counts them. */
export enum RechargeTab {
  GOLD = 1,
  CARDS,
  VIP,
  COLOUR_GOLD,
}
