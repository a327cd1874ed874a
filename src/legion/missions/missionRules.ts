const BLOCK_SECONDS = 300;
const amount = (price: string) => Number(price.split(':')[2]) || 0;

/**
 * Gold for finishing a mission at once: `cost1` at its start, then less with the remaining time (`left`, in seconds),
 * but at least `cost2`.
 */
export function finishPrice({ time, cost1, cost2 }: { time: number; cost1: string; cost2: string }, left: number) {
  const [blocks, open] = [time, Math.max(0, left)].map((seconds) => Math.ceil(seconds / BLOCK_SECONDS));
  return Math.max(amount(cost2), Math.ceil((open / blocks) * amount(cost1)));
}
