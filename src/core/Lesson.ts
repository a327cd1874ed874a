/** First steps of the tutorial lessons that begin when something happens to the player. */
export const Lesson = { FIRST_DEFEAT: 5101, BEATEN_BY_COMMANDER: 1801 } as const;
