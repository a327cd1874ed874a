import { keepRows } from '../core/keepRows';

/** Items to use or to buy, in the order in which the player sees them. What is used up is sold in another row: a further press in its place must not pay. */
export function keepOffers<T extends { itemID: number; owned: number }>(shown: readonly T[], now: readonly T[]): T[] {
  return keepRows(shown, now, ({ itemID, owned }) => (owned ? itemID : -itemID));
}
