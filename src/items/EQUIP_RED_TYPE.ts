/** What a red dot of the lord's equipment stands for. */
export enum EQUIP_RED_TYPE {
  /** The way in as a whole. */
  RED_EQUIP_ENTER = 1,
  /** One suit. */
  RED_EQUIP_TAB = 2,
  /** One place of a suit. */
  RED_POS = 3,
}
