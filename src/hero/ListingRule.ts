/** Values of the column `isShow`: when lists show a hero or troop type that the player does not own. */
export enum ListingRule {
  ALWAYS = 1,
  /** The player has reached a certain VIP level. */
  VIP = 2,
  /** A recruitment activity offers the hero or troop type now, or has offered it before. */
  FEATURED = 3,
  /** The player can recruit the hero in the tavern. */
  RECRUITABLE = 4,
  /**
   * The player has unlocked enough slots for heroes that he wishes for in the tavern, or has bought the life card (a
   * subscription that never expires).
   */
  WISHES = 5,
}
