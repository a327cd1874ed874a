import { CharData } from '../../player/CharData';
import { PlantformOneGift } from './PlantformOneGift';

/** For binding a phone; the platform hears for whom and for which gift. */
export class PlantformPhoneGift extends PlantformOneGift {
  constructor() {
    super('Com_phone');
  }

  protected override extra(): string {
    return [CharData.playerUid, this.activity.activityId, this.giftId].join(',');
  }
}
