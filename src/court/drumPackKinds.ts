/** `type` of the war drum's packs in the table `RECHARGE`. */
export const DRUM_PACKS = 2;
/** `fun` of the pack that activates the war drum. */
export const UNLOCK_PACK = 10;
/** `fun` of the pack with items for the levels of the war drum. */
export const STAR_PACK = 11;
