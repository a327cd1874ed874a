/** Where the activities of a kind are shown. */
export enum ActivityShowType {
  ACTIVITY = 0,
  HOME = 1,
  WELFARE = 2,
  OTHER = 3,
  PERCENT = 4,
  ACTIVITY7 = 7,
  ACTIVITY8 = 8,
  ACTIVITY9 = 9,
  MENU_EVENT = 10,
  ACTIVITY_OPENING = 11,
}
