import type { Messages } from '../generated/proto/messages';

/** A reward that the operators have defined on the server. It replaces a row of the activity's table. */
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
