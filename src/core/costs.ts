import { ManageBasis } from './ManageBasis';
import { payableSteps, type Step } from './payableSteps';
import { splitList } from './splitList';
import { mergeRewards } from './mergeRewards';

/** The count of one entry of a cost, "type:id:count,…". */
export function costCount(cost: unknown, entry = 0): number {
  return (
    Number(
      String(cost ?? '')
        .split(',')
        [entry]?.split(':')[2],
    ) || 0
  );
}

/**
 * Whether the player can pay the first `entries` entries of a cost, multiplied by `times`. An empty cost cannot be
 * paid.
 */
export function canPay(cost: unknown, entries?: number, times = 1): boolean {
  const parts = splitList(cost)
    .slice(0, entries)
    .map((part) => part.split(':').map(Number));
  return parts.length > 0 && parts.every(([, id, count]) => ManageBasis.CharData.getResValue(id) >= count * times);
}

/** Whether the player can pay a cost that consists of one amount of silver. */
export function hasSilverFor(cost: unknown): boolean {
  return costCount(cost) <= ManageBasis.CharData.silver;
}

/**
 * Returns the number and the total cost of the upgrade steps that one tap buys: as many as the player can pay. If he
 * cannot pay any step, returns the first one.
 */
export function affordableSteps(...series: (readonly Step[])[]): { count: number; cost: string } {
  const payable = payableSteps(series, (id) => ManageBasis.CharData.getResValue(id));
  const steps = payable.length ? payable : series.flat().slice(0, 1);
  return { count: steps.length, cost: mergeRewards(steps.map(({ cost }) => cost)) };
}
