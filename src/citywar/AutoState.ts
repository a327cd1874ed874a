/** Which automatic dispatch a troop group is in. */
export enum AutoState {
  NORMAL,
  CITY,
  RMAP,
  /** In the automatic city war, without a target. */
  CITY_IDLE,
}
