/** Where the activities of a kind are shown. */
export enum ActivityShowType {
  ACTIVITY = 0,
  /** The main interface's own icons. */
  HOME = 1,
  WELFARE = 2,
  /** The offers that take turns on the main interface. */
  PERCENT = 3,
  ACTIVITY7 = 7,
  ACTIVITY8 = 8,
  ACTIVITY9 = 9,
  ACTIVITY_OPENING = 10,
  MENU_EVENT = 11,
  OTHER = 12,
}
