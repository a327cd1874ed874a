import { CharData } from '../../player/CharData';
import { PlantformOneGift } from './PlantformOneGift';

/** Gift for binding a phone. The platform receives the ids of the player, the activity and the gift. */
export class PlantformPhoneGift extends PlantformOneGift {
  constructor() {
    super('Com_phone');
  }

  protected override extra(): string {
    return [CharData.playerUid, this.activity.activityId, this.giftId].join(',');
  }
}
