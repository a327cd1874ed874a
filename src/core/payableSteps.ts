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
      const parts = splitList(step.cost).map((part) => part.split(':').map(Number));
      const sumOf = (id: number, count: number) => (spent.get(id) ?? 0) + count;
      if (!parts.length || parts.some(([, id, count]) => ownedCount(id) < sumOf(id, count))) break;
      for (const [, id, count] of parts) spent.set(id, sumOf(id, count));
      payable.push(step);
    }
  }
  return payable;
}
