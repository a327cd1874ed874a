import type { Player } from '../../server/core/Player';
import { table } from '../../server/core/tables';

/** Offers that come with a level would open over what a test taps. */
export function withoutOffers(player: Player): void {
  const reached = [...table('GIFT_PLAN_ITEM').values()].map(({ id }) => id);
  player.slice('payGifts', () => ({ next: 1, groups: [], reached }));
}
