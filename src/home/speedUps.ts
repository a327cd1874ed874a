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
  const shortestFirst = [...items].sort((a, b) => a.seconds - b.seconds || Number(a.isOnSale) - Number(b.isOnSale));
  const shortestThatCovers = shortestFirst.find(({ seconds }) => seconds >= remaining) ?? shortestFirst.at(-1);
  const longestNeeded = shortestThatCovers?.seconds ?? 0;
  const isOffered = ({ owned, isOnSale, seconds }: T) => owned || (isOnSale && seconds <= longestNeeded);
  return upToOwnedItem(shortestFirst, longestNeeded).filter(isOffered).sort(compareOffers);
}

/** Leaves out what comes after the first owned item of at least `seconds`, because the player needs nothing longer. */
function upToOwnedItem<T extends SpeedUp>(shortestFirst: readonly T[], seconds: number): readonly T[] {
  const lastNeeded = shortestFirst.findIndex((item) => item.owned && item.seconds >= seconds);
  return lastNeeded < 0 ? shortestFirst : shortestFirst.slice(0, lastNeeded + 1);
}

/** Owned items come first, and items that are always on sale come last among equals. Then the shortest comes first. */
function compareOffers(a: SpeedUp, b: SpeedUp): number {
  return Number(!a.owned) - Number(!b.owned) || Number(a.isOnSale) - Number(b.isOnSale) || a.seconds - b.seconds;
}

/** `advised`: recommended number of items to use. `most`: highest number of items that still shortens the work. */
export function speedUpCounts({ seconds, owned }: SpeedUp, remaining: number, mostAtOnce: number) {
  const neededItems = remaining / seconds;
  const advised = ROUNDED_UP.includes(seconds) ? Math.ceil(neededItems) : Math.floor(neededItems);
  return {
    advised: Math.min(Math.max(1, advised), owned, mostAtOnce),
    most: Math.min(Math.max(1, Math.ceil(neededItems)), owned),
  };
}
