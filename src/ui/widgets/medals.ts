const MEDALS = 3;

/**
 * Page of the controller that shows a medal in a ranking row: 0 to 2 for the ranks 1 to 3. Page 3 has no medal, for all
 * other ranks and for players without a rank (0).
 */
export const medalPage = (place: number): number => (place > 0 && place <= MEDALS ? place - 1 : MEDALS);

/** The rank as text, or '' if the row shows a medal or the player has no rank. */
export const placeNumber = (place: number): string => (place > MEDALS ? String(place) : '');
