/** What a troop group does in a city war or on the field map (`nStateSecond`). */
export enum HeroCityWarState {
  NORMAL,
  COMBAT,
  DEAD,
  RMAP,
  RMAP_Collection,
  RMAP_Hunting,
}
