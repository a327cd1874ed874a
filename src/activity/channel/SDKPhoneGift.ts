import { Setting } from '../../core/settings';
import { VarnPicturePage } from './VarnPicturePage';

export class SDKPhoneGift extends VarnPicturePage {
  constructor() {
    super('Com_phonegift', 'Varnphone.png', Setting.PHONE_GIFT, 2);
  }
}
