// Rules of the inn, shared by client and server.

/** Define id of the event during which the inn is open. */
export const INN_EVENT = 64;
/** Setting with the recruit level that opens the inn. */
export const INN_LEVEL = 701084;
/** Setting with the gold price of a feast. */
export const FEAST_PRICE = 713025;

/** Number of heroes that the player can lock at the same time. */
export const MOST_LOCKS = 2;

/** Id of a hero at the inn, and 1 if he is locked or 0 if not. */
export type Offer = readonly [hero: number, locked: number];

/** Gold price of a refresh when no free one is left. It rises with the paid refreshes and with the locked heroes. */
export const refreshPrice = (paidRefreshes: number, lockedHeroes: number): number =>
  Math.min(5 * paidRefreshes + 10 * lockedHeroes + 30, 300);

/** Joins the heroes to the text "hero:locked,…". */
export const offerText = (offers: readonly Offer[]): string => offers.map((offer) => offer.join(':')).join(',');

export const readOffers = (text: string): Offer[] =>
  text.split(',').map((entry) => {
    const [hero, locked] = entry.split(':');
    return [Number(hero) || 0, Number(locked) || 0];
  });
