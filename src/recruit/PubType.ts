/** Permanent tabs of the tavern. The tab of an event has the event's `ActivityDefineType` as its number. */
export enum PubType {
  Type_Hero = 0,
  Type_Army = 1,
}
