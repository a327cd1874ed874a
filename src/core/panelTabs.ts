/** Ids in the table `Event`: values of `tab` for the window of the events (`AC_EVENT`). */
export enum EventTab {
  WORLD_BOSS = 2,
  KING_WAR = 3,
  ARCHERY = 4,
  QUIZ = 5,
  ESCORT = 6,
  FIELD_MAP_BOSS = 7,
  WAR_OF_SERVERS = 8,
  LEVY = 9,
  DEMON_ARMY = 10,
  LEGENDARY_HEROES = 11,
  KING_MISSIONS = 12,
  DAILY_BOXES = 13,
  CALENDAR = 14,
  WAR_OF_FOUR_SERVERS = 15,
  TIMED_ARENA = 16,
}

/** Values of `tab` for the window of the troops (`FORCE_MAIN`). */
export enum TroopsTab {
  GROUPS = 1,
  AUTOMATIC_CITY_WARS,
  AUTOMATIC_FIELD_MAP,
}

/**
 * Ids in the table `ActivityNow`: values of `ActivityNowID` for the window that announces an event
 * (`ACTIVITY_OPENING`).
 */
export enum OpeningNotice {
  LEGENDARY_HEROES_RUNNING = 11801,
  LEGENDARY_HEROES_SOON = 11802,
  FIELD_MAP_CHESTS = 9250002,
  WAR_OF_FOUR_SERVERS_SOON = 9260001,
  WAR_OF_FOUR_SERVERS_RUNNING = 9260002,
}
