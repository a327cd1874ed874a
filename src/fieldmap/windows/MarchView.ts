/** What the window of a march shows: pages of its controller `c_Troop`. */
export enum MarchView {
  OWN,
  ENEMY,
  OWN_CART,
  FOREIGN_CART,
  /** A march that the player cannot attack, for example that of an ally. */
  PROTECTED,
  KING_WAR,
}
