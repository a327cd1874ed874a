// How the ids of activities' rows are made; client and server read them.

/** Rows that belong to a day begin with its number; the other digits are theirs. */
export const PER_DAY = 10000;

/** A claim of an offer names both: its id by this, and how often it is bought. */
export const PER_OFFER = 1000;

/** What the places of a ranking of legions bring stands behind this row. */
export const PLACE_ROWS = 1100;
