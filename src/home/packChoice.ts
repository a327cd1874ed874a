export interface Pack {
  itemID: number;
  /** Amount of the resource in one pack. */
  amount: number;
  owned: number;
}

/**
 * Chooses owned packs that cover `missing` with as little surplus as possible, or all packs if they are not enough. For
 * 25 and a pack each of 20, 10 and 3, the choice is 20 and 10: the pack of 3 does not cover the remaining 5.
 */
export function getUseItem(packs: readonly Pack[], missing: number): { itemID: number; itemNum: number }[] {
  const largestFirst = packs.map((pack) => ({ ...pack })).sort((a, b) => b.amount - a.amount);
  const chosen = new Map<number, number>();
  const take = (pack: Pack, count: number) => {
    pack.owned -= count;
    if (count) chosen.set(pack.itemID, (chosen.get(pack.itemID) ?? 0) + count);
  };
  let uncovered = missing;
  while (uncovered > 0) {
    const smallerPacks = largestFirst.filter(({ amount, owned }) => amount < uncovered && owned > 0);
    if (totalOf(smallerPacks) < uncovered) break;
    const [largest] = smallerPacks;
    const countWithoutSurplus = Math.min(Math.floor(uncovered / largest.amount), largest.owned);
    take(largest, countWithoutSurplus);
    uncovered -= countWithoutSurplus * largest.amount;
  }
  if (uncovered > 0) {
    // Takes one pack that covers the rest alone or, if there is none, all packs.
    const smallestThatCovers = largestFirst.findLast(({ amount, owned }) => amount >= uncovered && owned > 0);
    if (smallestThatCovers) take(smallestThatCovers, 1);
    else for (const pack of largestFirst) take(pack, pack.owned);
  }
  return [...chosen].sort(([a], [b]) => a - b).map(([itemID, itemNum]) => ({ itemID, itemNum }));
}

const totalOf = (packs: readonly Pack[]) => packs.reduce((sum, { amount, owned }) => sum + amount * owned, 0);
