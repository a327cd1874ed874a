/** Pages of the payment window: values of `tab` in the window's record. */
export enum RechargeTab {
  GOLD = 1,
  CARDS,
  VIP,
  COLOUR_GOLD,
}
