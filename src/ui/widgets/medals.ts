const MEDALS = 3;

/** The page of a ranking's row: the first three places have medals, all others and those without a place (0) none. */
export const medalPage = (place: number): number => (place > 0 && place <= MEDALS ? place - 1 : MEDALS);

/** The number of a place that has no medal. */
export const placeNumber = (place: number): string => (place > MEDALS ? String(place) : '');
