/** An item that shortens a construction or research. */
export interface SpeedUp {
  seconds: number;
  owned: number;
  /** Whether the item is also offered to players who own none. */
  isOnSale: boolean;
}

// Durations in seconds of the items for which `speedUpCounts` rounds the recommended number up. For longer items it
// rounds down, so that no item is partly wasted.
const ROUNDED_UP = [60, 300];

/**
 * Speed-up items to offer for the remaining seconds: all items up to the shortest one that covers these seconds. If the
 * player does not own that item, the next longer item that he owns is offered too.
 */
export function suitingSpeedUps<T extends SpeedUp>(items: readonly T[], remaining: number): T[] {
  if (remaining <= 0) return [];
  const sorted = [...items].sort((a, b) => a.seconds - b.seconds || Number(a.isOnSale) - Number(b.isOnSale));
  const cap = (sorted.find(({ seconds }) => seconds >= remaining) ?? sorted.at(-1))?.seconds ?? 0;
  const listed: T[] = [];
  for (const item of sorted) {
    const isLonger = item.seconds > cap;
    if (item.owned || (item.isOnSale && !isLonger)) listed.push(item);
    if (item.owned && item.seconds >= cap) break;
  }
  return listed.sort(
    (a, b) => Number(!a.owned) - Number(!b.owned) || Number(a.isOnSale) - Number(b.isOnSale) || a.seconds - b.seconds,
  );
}

/** `advised`: recommended number of items to use. `most`: highest number of items that still shortens the work. */
export function speedUpCounts({ seconds, owned }: SpeedUp, remaining: number, mostAtOnce: number) {
  const advised = ROUNDED_UP.includes(seconds) ? Math.ceil(remaining / seconds) : Math.floor(remaining / seconds);
  return {
    advised: Math.min(Math.max(1, advised), owned, mostAtOnce),
    most: Math.min(Math.max(1, Math.ceil(remaining / seconds)), owned),
  };
}
