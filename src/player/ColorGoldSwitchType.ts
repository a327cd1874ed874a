/** What may be priced in colour gold instead of money. */
export enum ColorGoldSwitchType {
  ColorGoldSwitchType_DEFAULT = 0,
  /** Never on: the caller wants the price in money. */
  ColorGoldSwitchType_ERROR = 1,
  ColorGoldSwitchType_R2C = 2,
  ColorGoldSwitchType_C2G = 3,
}
