export interface Pack {
  itemID: number;
  /** What one gives. */
  amount: number;
  owned: number;
}

/** Owned packs that cover what is missing, with as little as possible to spare; all of them when they are not enough. */
export function getUseItem(packs: readonly Pack[], missing: number): { itemID: number; itemNum: number }[] {
  const left = packs.map((pack) => ({ ...pack })).sort((a, b) => b.amount - a.amount);
  const chosen = new Map<number, number>();
  const take = (pack: Pack, count: number) => {
    pack.owned -= count;
    if (count) chosen.set(pack.itemID, (chosen.get(pack.itemID) ?? 0) + count);
  };
  const total = (of: readonly Pack[]) => of.reduce((sum, { amount, owned }) => sum + amount * owned, 0);
  for (let rest = missing; rest > 0;) {
    const smaller = left.filter(({ amount, owned }) => amount < rest && owned > 0);
    if (total(smaller) >= rest) {
      const [first] = smaller;
      const count = Math.min(Math.floor(rest / first.amount), first.owned);
      take(first, count);
      rest -= count * first.amount;
      continue;
    }
    const covering = left.findLast(({ amount, owned }) => amount >= rest && owned > 0);
    if (covering) take(covering, 1);
    else for (const pack of left) take(pack, pack.owned);
    break;
  }
  return [...chosen].sort(([a], [b]) => a - b).map(([itemID, itemNum]) => ({ itemID, itemNum }));
}
