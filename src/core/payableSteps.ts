import { splitList } from './splitList';

export interface Step {
  /** Price of the upgrade step: "type:id:count,…". */
  cost: string;
}

/**
 * Returns the upgrade steps that one tap buys: all that the player can pay. Each series has the steps of one thing,
 * such as a skill. A series ends at its first step that is too expensive; the next series can use the resources that
 * remain.
 */
export function payableSteps<S extends Step>(
  series: readonly (readonly S[])[],
  ownedCount: (id: number) => number,
): S[] {
  const spent = new Map<number, number>();
  const payable: S[] = [];
  for (const steps of series) {
    for (const step of steps) {
      // Each price is [type, id, count].
      const prices = splitList(step.cost).map((price) => price.split(':').map(Number));
      const spentWith = (id: number, count: number) => (spent.get(id) ?? 0) + count;
      const isTooExpensive = prices.some(([, id, count]) => ownedCount(id) < spentWith(id, count));
      if (!prices.length || isTooExpensive) break;
      for (const [, id, count] of prices) spent.set(id, spentWith(id, count));
      payable.push(step);
    }
  }
  return payable;
}
