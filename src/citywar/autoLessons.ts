/** Tutorial lessons on the automatic dispatches, by the first step of each. */
export const AutoLesson = {
  GUARD_CITIES: 2001,
  FORM_GROUP_FOR_CITIES: 2501,
  /** Other legions hold all cities that the player has cleared, so his groups have no city to guard. */
  CLEAR_ANOTHER_CITY: 4401,
  FORM_GROUP_AND_CLEAR_CITY: 4301,
  WORK_ON_FIELD_MAP: 2101,
  FORM_GROUP_FOR_FIELD_MAP: 2601,
} as const;

/** Highest player levels at which the lessons are given. */
export const CITY_LESSONS_UP_TO_LEVEL = 35;
export const FIELD_LESSONS_UP_TO_LEVEL = 50;
