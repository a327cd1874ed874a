/**
 * Tabs of the battlefield events' window. Each value is the `panelid` of the tab's activity in the table
 * ActivityDefine.
 */
export enum ACTIVITY_BATTLEFIELD_COLLECTION_TAB {
  MAGIC_ARMY_ATTACK_CITY = 22761,
  LEGION_RANK = 22762,
  BATTLEFIELD_RANK = 22763,
}
