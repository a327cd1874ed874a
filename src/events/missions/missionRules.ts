const LEAST = 30;
const MOST = 99;

/** How many of all have done it, in per cent; nobody is the only one, and somebody is always missing. */
export const passedShare = (count: number, all: number): number =>
  Math.floor(Math.min((count / Math.max(1, all)) * 100 + LEAST, MOST));
