// Rules of the inn, shared by client and server.

/** Define id of the event during which the inn is open. */
export const INN_EVENT = 64;
/** Setting with the recruit level that opens the inn. */
export const INN_LEVEL = 701084;
/** Setting with the gold price of a feast. */
export const FEAST_PRICE = 713025;

export const MOST_LOCKS = 2;

/** Id of a hero at the inn, and 1 if he is locked or 0 if not. */
export type Offer = readonly [hero: number, locked: number];

/**
 * Gold price of a refresh when no free one is left. `made` is the number of paid refreshes, `locks` that of locked
 * heroes.
 */
export const refreshPrice = (made: number, locks: number): number => Math.min(5 * made + 10 * locks + 30, 300);

export const offerText = (offers: readonly Offer[]): string => offers.map((offer) => offer.join(':')).join(',');

export const readOffers = (text: string): Offer[] =>
  text.split(',').map((entry) => {
    const [hero, locked] = entry.split(':');
    return [Number(hero) || 0, Number(locked) || 0];
  });
