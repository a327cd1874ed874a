/** The part of the player's equipment that a red dot belongs to. */
export enum EQUIP_RED_TYPE {
  /** The equipment as a whole, on the buttons that open it. */
  RED_EQUIP_ENTER = 1,
  /** A single suit. */
  RED_EQUIP_TAB = 2,
  /** A single place of a suit. */
  RED_POS = 3,
}
