/** Ids of rows that belong to a day begin with its number; the other digits are theirs. */
export const PER_DAY = 10000;
