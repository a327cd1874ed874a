/**
 * Automatic dispatch that a troop group takes part in. `NORMAL`: none. `CITY`: the automatic city war. `RMAP`: the
 * automatic dispatch to the field map.
 */
export enum AutoState {
  NORMAL,
  CITY,
  RMAP,
  /** The group takes part in the automatic city war, but waits in no city. */
  CITY_IDLE,
}
