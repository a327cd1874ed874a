/** Permanent tabs of the tavern. The other tabs have the number of their event's kind. */
export enum PubType {
  Type_Hero = 0,
  Type_Army = 1,
}
