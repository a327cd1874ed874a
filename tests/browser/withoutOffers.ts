import type { Player } from '../../server/core/Player';
import { table } from '../../server/core/tables';

/** Marks all special offers as seen. Otherwise the offers for the player's level would open over what a test taps. */
export function markOffersSeen(player: Player): void {
  const allOffers = [...table('GIFT_PLAN_ITEM').values()].map(({ id }) => id);
  player.slice('payGifts', () => ({ next: 1, groups: [], reached: allOffers }));
}
