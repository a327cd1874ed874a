import { keepRows } from '../core/keepRows';

/**
 * Rows of items to use or to buy, in the order that the player sees. A used-up item is sold in another row, so that a
 * repeated tap in its old row does not buy it.
 */
export function keepOffers<T extends { itemID: number; owned: number }>(shown: readonly T[], now: readonly T[]): T[] {
  return keepRows(shown, now, ({ itemID, owned }) => (owned ? itemID : -itemID));
}
