/** The pages of the window of city wars. Only the map may be 0: it opens when no page is asked for. */
export enum LEGION_CITY_WAR_TAB {
  MAP,
  MJGC,
  MISSION,
  TF,
  ZP,
}
