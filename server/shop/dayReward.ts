import type { Context } from '../core/Context';
import { GOLD } from '../player/attributes';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';

/**
 * A reward that can be claimed once a day. Before that, the player can pay to increase its `rate` by a random amount.
 */
interface DayReward {
  stars: number;
  rate: number;
  rates: number;
  taken: boolean | number;
}

export function raiseRate(context: Context, reward: DayReward, price: number, most: number): void {
  need(reward.stars && !reward.taken && reward.rate < most);
  if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
  reward.rates++;
  reward.rate = Math.min(most, Math.round(10 * reward.rate + 1 + 3 * Math.random()) / 10);
}
