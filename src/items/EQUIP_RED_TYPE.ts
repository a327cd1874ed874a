/** The part of the player's equipment that a red dot belongs to. */
export enum EQUIP_RED_TYPE {
  /** The equipment as a whole, on the buttons that open it. */
  RED_EQUIP_ENTER = 1,
  /** A suit of equipment. */
  RED_EQUIP_TAB = 2,
  /** A place of a suit, which holds a single piece of equipment. */
  RED_POS = 3,
}
