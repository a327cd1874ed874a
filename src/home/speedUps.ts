/** An item that takes time off. */
export interface SpeedUp {
  seconds: number;
  owned: number;
  /** Offered to those too who have none. */
  isOnSale: boolean;
}

const ROUNDED_UP = [60, 300];

/** What suits the rest of a work: all up to the shortest that covers it, and when that is not owned the next longer one. */
export function suitingSpeedUps<T extends SpeedUp>(items: readonly T[], rest: number): T[] {
  if (rest <= 0) return [];
  const sorted = [...items].sort((a, b) => a.seconds - b.seconds || Number(a.isOnSale) - Number(b.isOnSale));
  const cap = (sorted.find(({ seconds }) => seconds >= rest) ?? sorted.at(-1))?.seconds ?? 0;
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

/** How many the player is advised to use, and the most that make sense. */
export function speedUpCounts({ seconds, owned }: SpeedUp, rest: number, mostAtOnce: number) {
  const advised = ROUNDED_UP.includes(seconds) ? Math.ceil(rest / seconds) : Math.floor(rest / seconds);
  return {
    advised: Math.min(Math.max(1, advised), owned, mostAtOnce),
    most: Math.min(Math.max(1, Math.ceil(rest / seconds)), owned),
  };
}
