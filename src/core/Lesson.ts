/** Ids of the first steps of tutorial lessons that begin after a defeat. */
export const Lesson = { FIRST_DEFEAT: 5101, BEATEN_BY_COMMANDER: 1801 } as const;
