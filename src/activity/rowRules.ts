// Structure of the row ids in activities, shared by client and server.

/** Rows of a day have the id day × `PER_DAY` + number within the day. */
export const PER_DAY = 10000;

/** The claim of an offer has the award id row × `PER_OFFER` + number of purchases. */
export const PER_OFFER = 1000;

/** The award id with which the client takes an offer `count` times. */
export const awardIdOf = (offerId: number, count: number): number => PER_OFFER * offerId + count;

/** In rankings of legions, the rewards of a rank are in the row `PLACE_ROWS` + rank. */
export const PLACE_ROWS = 1100;
