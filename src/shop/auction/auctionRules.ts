/** Prices of an auctioned item, from its table row: each bid adds `addprice`, and `maxprice` buys the item at once. */
interface Thing {
  addprice: number;
  maxprice: number;
}

/** When a group of things is auctioned: values of the column `scope`. A season is a contest between several servers. */
const ONLY_IN_SEASON = 1;
const ONLY_OUTSIDE_SEASON = 2;
const NEVER = 3;

/** Values of `scope` whose groups are not auctioned now. */
export const closedScopes = (isSeason: boolean): number[] => [NEVER, isSeason ? ONLY_OUTSIDE_SEASON : ONLY_IN_SEASON];

/** The price for buying at once is about this many times the first bid. */
const FIRST_BID_DIVISOR = 5;

/**
 * First bid: about a fifth of the price for buying at once, chosen so that bids that rise by `addprice` end exactly at
 * that price.
 */
export function startPrice({ addprice, maxprice }: Thing): number {
  const least = Math.max(addprice, Math.ceil(maxprice / FIRST_BID_DIVISOR));
  return maxprice - addprice * Math.floor((maxprice - least) / addprice);
}

/** Remaining price for buying at once. The buyer's own leading bid is deducted. */
export const restPrice = ({ maxprice }: Thing, paidBefore: number): number => maxprice - paidBefore;

/**
 * Settings for the participants' shares: `part` of the proceeds per 10000, `more` added to the number of participants,
 * `base` added to each share.
 */
interface ShareSettings {
  part: number;
  more: number;
  base: number;
}

/** Share of the proceeds that each participant receives. */
export function shareOf(proceeds: number, participants: number, { part, more, base }: ShareSettings): number {
  const divisor = participants + more;
  return base + (divisor > 0 ? Math.floor((proceeds * part) / 10_000 / divisor + 0.5) : 0);
}
