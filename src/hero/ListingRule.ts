/** Values of the column `isShow`: when lists show a hero or troop type that the player does not own. */
export enum ListingRule {
  ALWAYS = 1,
  /** The player has reached a certain VIP level. */
  VIP = 2,
  /** An activity features the unit now or has featured it before. */
  FEATURED = 3,
  /** The tavern can recruit the hero. */
  RECRUITABLE = 4,
  /** The player has enough open wish places or has bought the life card. */
  WISHES = 5,
}
