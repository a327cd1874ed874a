// Rules of the inn, shared by client and server.

/** Kind of the event during which the inn is open. */
export const INN_EVENT = 64;
/** Setting with the recruit level that opens the inn; below, setting with the price of a feast. */
export const INN_LEVEL = 701084;
export const FEAST_PRICE = 713025;

export const MOST_LOCKS = 2;

/** A hero at the inn, and 1 if he is locked. */
export type Offer = readonly [hero: number, locked: number];

/** Gold for new heroes once no free refresh is left. */
export const refreshPrice = (made: number, locks: number): number => Math.min(5 * made + 10 * locks + 30, 300);

export const offerText = (offers: readonly Offer[]): string => offers.map((offer) => offer.join(':')).join(',');

export const readOffers = (text: string): Offer[] =>
  text.split(',').map((entry) => {
    const [hero, locked] = entry.split(':');
    return [Number(hero) || 0, Number(locked) || 0];
  });
