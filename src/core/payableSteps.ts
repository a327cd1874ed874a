import { splitList } from './splitList';

export interface Step {
  /** Price of the upgrade step: "type:id:count,…". */
  cost: string;
}

interface Price {
  id: number;
  count: number;
}

const pricesOf = ({ cost }: Step): Price[] =>
  splitList(cost).map((price) => {
    const [, id, count] = price.split(':').map(Number);
    return { id, count };
  });

/**
 * Returns the upgrade steps that one tap buys: all that the player can pay. Each series has the steps of one thing,
 * such as a skill. A series ends at its first step that has no price or is too expensive; the next series can use the
 * resources that remain.
 */
export function payableSteps<S extends Step>(
  series: readonly (readonly S[])[],
  ownedCount: (id: number) => number,
): S[] {
  const spent = new Map<number, number>();
  const payable: S[] = [];
  for (const steps of series) {
    for (const step of steps) {
      const prices = pricesOf(step);
      const totalWith = ({ id, count }: Price) => (spent.get(id) ?? 0) + count;
      const isTooExpensive = prices.some((price) => ownedCount(price.id) < totalWith(price));
      const isForSale = prices.length > 0;
      if (!isForSale || isTooExpensive) break;
      for (const price of prices) spent.set(price.id, totalWith(price));
      payable.push(step);
    }
  }
  return payable;
}
