export interface Pack {
  itemID: number;
  /** Amount of the resource in one pack. */
  amount: number;
  owned: number;
}

/**
 * Chooses owned packs that cover `missing` with as little surplus as possible. Chooses all packs if they are not
 * enough.
 */
export function getUseItem(packs: readonly Pack[], missing: number): { itemID: number; itemNum: number }[] {
  const available = packs.map((pack) => ({ ...pack })).sort((a, b) => b.amount - a.amount);
  const chosen = new Map<number, number>();
  const take = (pack: Pack, count: number) => {
    pack.owned -= count;
    if (count) chosen.set(pack.itemID, (chosen.get(pack.itemID) ?? 0) + count);
  };
  const total = (of: readonly Pack[]) => of.reduce((sum, { amount, owned }) => sum + amount * owned, 0);
  for (let uncovered = missing; uncovered > 0;) {
    const smaller = available.filter(({ amount, owned }) => amount < uncovered && owned > 0);
    if (total(smaller) >= uncovered) {
      const [first] = smaller;
      const count = Math.min(Math.floor(uncovered / first.amount), first.owned);
      take(first, count);
      uncovered -= count * first.amount;
      continue;
    }
    const covering = available.findLast(({ amount, owned }) => amount >= uncovered && owned > 0);
    if (covering) take(covering, 1);
    else for (const pack of available) take(pack, pack.owned);
    break;
  }
  return [...chosen].sort(([a], [b]) => a - b).map(([itemID, itemNum]) => ({ itemID, itemNum }));
}
