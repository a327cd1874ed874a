/** Groups of products on servers with colour gold, a resource with which players can pay instead of money. */
export enum ColorGoldSwitchType {
  /** All products that are not gold packages: they cost colour gold. */
  ColorGoldSwitchType_DEFAULT = 0,
  /** Never switched on: the price stays in money. */
  ColorGoldSwitchType_ERROR = 1,
  /** Packages that cost money and give colour gold. */
  ColorGoldSwitchType_R2C = 2,
  /** Packages that cost colour gold and give gold. */
  ColorGoldSwitchType_C2G = 3,
}
