// What client and server both need.

/** What the next revival of a group costs: more each time, up to the last price, for every hero. */
export function revivalCost(prices: string, revived: number, heroes: number): number {
  const list = prices.split(',').map(Number);
  return (list[Math.min(revived, list.length - 1)] || 0) * heroes;
}
