/** Seconds in which the price for finishing a mission stays the same. */
const BLOCK_SECONDS = 300;
/** Amount of a price "type:id:count". */
const amountOf = (price: string) => Number(price.split(':')[2]) || 0;

/** Pages of the controller "c_state" for a wish: whether the selected heroes meet it, or why none can. */
export enum WishPage {
  OPEN,
  NO_SUCH_HERO,
  HERO_AWAY,
  MET,
}

/**
 * Gold for finishing a mission at once: `cost1` at its start, then less with the remaining time (`secondsLeft`), but at
 * least `cost2`.
 */
export function finishPrice(
  { time: totalSeconds, cost1, cost2 }: { time: number; cost1: string; cost2: string },
  secondsLeft: number,
): number {
  const blocksLeft = Math.ceil(Math.max(0, secondsLeft) / BLOCK_SECONDS);
  const allBlocks = Math.ceil(totalSeconds / BLOCK_SECONDS);
  return Math.max(amountOf(cost2), Math.ceil((blocksLeft / allBlocks) * amountOf(cost1)));
}
