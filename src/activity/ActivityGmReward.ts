import type { Messages } from '../generated/proto/messages';

/** A row of an activity that the operators have written themselves. */
export class ActivityGmReward {
  id = 0;
  aim = 0;
  oldPrice = '';
  price = '';
  rewards = '';
  limit = 0;

  update({ id, aim, oldPrice, price, rewards, limit }: Messages['ProtoActivity.ActivityGmReward']): this {
    return Object.assign(this, { id, aim, oldPrice, price, rewards, limit });
  }
}
