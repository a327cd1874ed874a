/** Pages of the battlefield events, as the kinds of their activities number them. */
export enum ACTIVITY_BATTLEFIELD_COLLECTION_TAB {
  MAGIC_ARMY_ATTACK_CITY = 22761,
  LEGION_RANK = 22762,
  BATTLEFIELD_RANK = 22763,
}
