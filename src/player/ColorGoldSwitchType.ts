/** Groups of prices that can be shown in colour gold (a resource with which players can pay) instead of money. */
export enum ColorGoldSwitchType {
  ColorGoldSwitchType_DEFAULT = 0,
  /** Never switched on: the price stays in money. */
  ColorGoldSwitchType_ERROR = 1,
  ColorGoldSwitchType_R2C = 2,
  ColorGoldSwitchType_C2G = 3,
}
