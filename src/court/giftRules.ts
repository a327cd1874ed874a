/** What a message between the king and his officers is about. Players send all kinds but `CHANGE`. */
export enum KingGift {
  /** Everything that the player may see. */
  ALL,
  RESPECT,
  FAVOUR,
  MESSAGE,
  /** Another player has written to the king or received a favour. */
  CHANGE,
}
