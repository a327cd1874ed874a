/** A claim of an offer names both: its id by this, and how often it is bought. */
export const PER_OFFER = 1000;
