/** Rules of the joint assaults, shared with the game server. */

export const ROOM_PLACES = 3;
/** Number of fortresses in which a player can offer his help. */
export const MOST_ASSISTED = 3;

/** Power of the enemy. Each player who has won reduces it by `cut` per cent. */
export const bossPower = (power: number, helpers: number, cut: number): number =>
  Math.ceil((power * (100 - helpers * cut)) / 100);
