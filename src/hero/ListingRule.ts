/** Values of the column `isShow`: when lists show a hero or troop type that the player does not own. */
export enum ListingRule {
  ALWAYS = 1,
  /** From a VIP level on. */
  VIP = 2,
  /** When an activity features the unit now or has featured it. */
  FEATURED = 3,
  /** When the tavern can recruit the hero. */
  RECRUITABLE = 4,
  /** When the player has enough open wish places, or has bought the life card. */
  WISHES = 5,
}
