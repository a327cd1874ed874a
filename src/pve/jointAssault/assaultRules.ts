/** Joint assaults of up to three lords; the game server keeps these rules too. */

export const ROOM_PLACES = 3;
/** In so many fortresses a lord may offer his help. */
export const MOST_ASSISTED = 3;

/** Each companion who has won weakens the enemy by so many per cent. */
export const bossPower = (power: number, helpers: number, cut: number): number =>
  Math.ceil((power * (100 - helpers * cut)) / 100);
