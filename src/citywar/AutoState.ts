/**
 * Automatic dispatch that a troop group takes part in. `NORMAL`: none. `CITY`: the automatic city war. `RMAP`: the
 * automatic dispatch to the field map.
 */
export enum AutoState {
  NORMAL,
  CITY,
  RMAP,
  /** The group takes part in the automatic city war, but no city is assigned to it at the moment. */
  CITY_IDLE,
}
