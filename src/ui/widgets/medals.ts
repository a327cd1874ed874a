const MEDALS = 3;

/**
 * Page of a ranking row for a rank. Ranks 1 to 3 have a medal. Other ranks, and 0 for players without a rank, have
 * none.
 */
export const medalPage = (place: number): number => (place > 0 && place <= MEDALS ? place - 1 : MEDALS);

/** The rank as text, or '' if the row shows a medal or the player has no rank. */
export const placeNumber = (place: number): string => (place > MEDALS ? String(place) : '');
