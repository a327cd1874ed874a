/** The tabs of the tavern that are always there; the others are kinds of activity. */
export enum PubType {
  Type_Hero = 0,
  Type_Army = 1,
}
