/** Kind of automatic dispatch that a troop group takes part in. */
export enum AutoState {
  NORMAL,
  CITY,
  RMAP,
  /** The group takes part in the automatic city war, but waits in no city. */
  CITY_IDLE,
}
