/** How a troop group fares in a city war. */
export enum HeroCityWarState {
  NORMAL,
  DEAD,
  COMBAT,
}
