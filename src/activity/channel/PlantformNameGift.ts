import { PlantformOneGift } from './PlantformOneGift';

/** For registering a name. */
export class PlantformNameGift extends PlantformOneGift {
  constructor() {
    super('Com_namegift');
  }
}
