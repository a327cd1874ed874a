import { VarnPicturePage } from './VarnPicturePage';

export class SDKNameGift extends VarnPicturePage {
  constructor() {
    super('Com_namegift', 'Varnname.png', 105047, 4);
  }
}
