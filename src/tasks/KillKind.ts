/** Where soldiers were killed. Each kind has its own daily rewards and ranking. */
export enum KillKind {
  CITY_WAR = 1,
  FIELD_MAP = 2,
}
