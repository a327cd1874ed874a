/** An item that shortens a construction or research. */
export interface SpeedUp {
  seconds: number;
  owned: number;
  /** Whether the item is also offered to players who own none. */
  isOnSale: boolean;
}

// Seconds of the items whose advised count is rounded up. For longer items, it is rounded down.
const ROUNDED_UP = [60, 300];

/**
 * Items that suit the remaining seconds: all up to the shortest one that covers them and, if that one is not owned, the
 * next longer owned item.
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

/** The advised number of items, and the highest number that makes sense. */
export function speedUpCounts({ seconds, owned }: SpeedUp, remaining: number, mostAtOnce: number) {
  const advised = ROUNDED_UP.includes(seconds) ? Math.ceil(remaining / seconds) : Math.floor(remaining / seconds);
  return {
    advised: Math.min(Math.max(1, advised), owned, mostAtOnce),
    most: Math.min(Math.max(1, Math.ceil(remaining / seconds)), owned),
  };
}
