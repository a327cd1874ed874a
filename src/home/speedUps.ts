import { GameDataConfig } from '../core/GameDataConfig';
import { Setting, type SettingId } from '../core/settings';

// How the player shortens a construction or research: with items that save a certain time, or with gold, which also
// replaces missing resources. Client and server share the gold prices.

// Speed-up items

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

// Gold prices. `setting` reads a setting, because client and server each have their own tables.

/** Used in place of a resource id for the remaining seconds of a construction or research. */
export const BUILDING_TIME = -1;
export const RESEARCH_TIME = -2;

/**
 * Gold price for a missing amount of a resource, or for a waiting time in seconds if `id` is `BUILDING_TIME` or
 * `RESEARCH_TIME`. These two are negative.
 */
export function getResExchangeGold(id: number, amount: number, setting: (id: SettingId) => number): number {
  const isResource = id > 0;
  if (isResource) {
    const amountPerGold = amountPerGoldSetting(id);
    return amountPerGold ? Math.ceil(amount / setting(amountPerGold)) : 0;
  }
  const freeSeconds = setting(id === RESEARCH_TIME ? Setting.FREE_RESEARCH_SECONDS : Setting.FREE_BUILDING_SECONDS);
  return Math.ceil(Math.max(amount - freeSeconds, 0) / setting(Setting.SECONDS_PER_GOLD));
}

/** Id of the setting that says how much of a resource one gold buys. Undefined if the resource cannot be bought. */
function amountPerGoldSetting(resource: number): SettingId | undefined {
  const { RESOURCE_ID_SILVER: first, RESOURCE_ID_TIE: last } = GameDataConfig;
  if (resource < first || resource > last) return undefined;
  // The settings have the same order as the resources.
  return (Setting.SILVER_PER_GOLD + resource - first) as SettingId;
}

/**
 * Gold price to finish a construction or research at once: for its time and for the missing resources. `work`:
 * `BUILDING_TIME` or `RESEARCH_TIME`.
 */
export function finishNowPrice(
  seconds: number,
  missingResources: readonly { id: number; count: number }[],
  setting: (id: SettingId) => number,
  work = BUILDING_TIME,
): number {
  const priceOfTime = getResExchangeGold(work, seconds, setting);
  return missingResources.reduce((sum, { id, count }) => sum + getResExchangeGold(id, count, setting), priceOfTime);
}
