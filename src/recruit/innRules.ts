// What the client of the inn shows and its server holds to.

/** The event during which the inn is open. */
export const INN_EVENT = 64;
/** Settings: the recruit level that opens the inn, and what a feast costs. */
export const INN_LEVEL = 701084;
export const FEAST_PRICE = 713025;

export const MOST_LOCKS = 2;

/** A hero who stays at the inn, and whether he is locked (1). */
export type Offer = readonly [hero: number, locked: number];

/** Gold for new companions once no free change is left. */
export const refreshPrice = (made: number, locks: number): number => Math.min(5 * made + 10 * locks + 30, 300);

export const offerText = (offers: readonly Offer[]): string => offers.map((offer) => offer.join(':')).join(',');

export const readOffers = (text: string): Offer[] =>
  text.split(',').map((entry) => {
    const [hero, locked] = entry.split(':');
    return [Number(hero) || 0, Number(locked) || 0];
  });
