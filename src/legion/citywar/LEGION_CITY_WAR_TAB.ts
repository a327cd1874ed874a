/** Pages of the window for city wars. `MAP` must be 0, because it opens when no page is requested. */
export enum LEGION_CITY_WAR_TAB {
  MAP,
  MJGC,
  MISSION,
  TF,
  ZP,
}
