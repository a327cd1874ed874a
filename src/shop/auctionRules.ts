/** What a listing asks for; a row of the table of things. */
interface Thing {
  addprice: number;
  maxprice: number;
}

const FIRST_PART = 5;

/** Bids begin at about a fifth of the price for which a thing can be had at once, and their steps end at it. */
export function startPrice({ addprice, maxprice }: Thing): number {
  const least = Math.max(addprice, Math.ceil(maxprice / FIRST_PART));
  return maxprice - addprice * Math.floor((maxprice - least) / addprice);
}

/** What is left to pay for having it at once: the buyer's own bid, while it leads, already counts. */
export const restPrice = ({ maxprice }: Thing, ownBid: number): number => maxprice - ownBid;

/** Settings of the payout: the part of the proceeds in ten-thousandths, and what is added to the count and to each share. */
interface ShareSettings {
  part: number;
  more: number;
  base: number;
}

/** What each of those who took part receives. */
export function shareOf(proceeds: number, members: number, { part, more, base }: ShareSettings): number {
  const heads = members + more;
  return base + (heads > 0 ? Math.floor((proceeds * part) / 10_000 / heads + 0.5) : 0);
}
