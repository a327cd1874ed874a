import type { Gift } from './PlantformPage';
import { PlantformOneGift } from './PlantformOneGift';

/** Gift for playing in the platform's desktop program. */
export class PlantformWeiduanGift extends PlantformOneGift {
  constructor() {
    super('Com_weiduan');
  }

  protected override find(): Gift | undefined {
    return this.firstGift(this.subTitles[0]?.type);
  }
}
