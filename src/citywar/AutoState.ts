/** Automatic dispatch that a troop group takes part in. */
export enum AutoState {
  NORMAL,
  CITY,
  RMAP,
  /** In the automatic city war, but waiting in no city. */
  CITY_IDLE,
}
