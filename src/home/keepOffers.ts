import { keepRows } from '../core/keepRows';

/**
 * Keeps the rows of items to use or to buy in the order that the player sees. When an item is used up, the offer to buy
 * it gets a new row, so that a repeated tap on the old row buys nothing.
 */
export function keepOffers<T extends { itemID: number; owned: number }>(shown: readonly T[], now: readonly T[]): T[] {
  return keepRows(shown, now, ({ itemID, owned }) => (owned ? itemID : -itemID));
}
