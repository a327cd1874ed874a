import { PlantformOneGift } from './PlantformOneGift';

/** Gift for registering a name with the platform. */
export class PlantformNameGift extends PlantformOneGift {
  constructor() {
    super('Com_namegift');
  }
}
