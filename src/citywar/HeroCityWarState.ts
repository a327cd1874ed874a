/** What a troop group does there. */
export enum HeroCityWarState {
  NORMAL,
  COMBAT,
  DEAD,
  RMAP,
  RMAP_Collection,
  RMAP_Hunting,
}
