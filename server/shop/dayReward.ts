import type { Context } from '../core/Context';
import { GOLD } from '../player/attributes';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';

/**
 * A reward that can be claimed once a day. Before that, the player can pay to increase its `rate` by a random amount.
 */
interface DayReward {
  /** What the player has reached today. Without it there is no reward. */
  stars: number;
  /** Factor of the reward. */
  rate: number;
  /** How often the player has increased the rate today. */
  rates: number;
  taken: boolean | number;
}

/** Increases the rate of a daily reward by 0.1 to 0.4, for gold unless `price` is 0. `most` is the highest rate. */
export function raiseRate(context: Context, reward: DayReward, price: number, most: number): void {
  need(reward.stars && !reward.taken && reward.rate < most);
  if (price) pay(context, `${ITEM}:${GOLD}:${price}`);
  reward.rates++;
  const tenths = Math.round(10 * reward.rate + 1 + 3 * Math.random());
  reward.rate = Math.min(most, tenths / 10);
}
