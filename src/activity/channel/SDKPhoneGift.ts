import { VarnPicturePage } from './VarnPicturePage';

export class SDKPhoneGift extends VarnPicturePage {
  constructor() {
    super('Com_phonegift', 'Varnphone.png', 105046, 2);
  }
}
