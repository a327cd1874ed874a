/** Where an activity is shown: the column `single` of the table `ActivityDefine`. */
export enum ActivityShowType {
  ACTIVITY = 0,
  /** An icon of its own in the main interface. */
  HOME = 1,
  WELFARE = 2,
  /** Limited offers that alternate in one place of the main interface. */
  PERCENT = 3,
  ACTIVITY7 = 7,
  ACTIVITY8 = 8,
  ACTIVITY9 = 9,
  ACTIVITY_OPENING = 10,
  MENU_EVENT = 11,
  OTHER = 12,
}
