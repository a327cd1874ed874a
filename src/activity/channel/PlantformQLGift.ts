import { PlantformPage } from './PlantformPage';

/** Gift page with the QR code of the platform's account on a messaging service. */
export class PlantformQLGift extends PlantformPage {
  constructor() {
    super('Com_quillo');
  }

  protected refresh(): void {
    this.showButton(this.firstGift(this.subTitles[0]?.type));
    this.view.getChild('lod_ma').url = `res/Pic/CodeQuillo/${this.title.operator}.jpg`;
  }
}
