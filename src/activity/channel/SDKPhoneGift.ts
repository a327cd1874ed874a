import { Setting } from '../../core/settings';
import { PlatformPage } from './PlatformPage';
import { VarnPicturePage } from './VarnPicturePage';

/** Gift for binding a phone to the platform's account. */
export class SDKPhoneGift extends VarnPicturePage {
  constructor() {
    super('Com_phonegift', 'Varnphone.png', Setting.PHONE_GIFT, PlatformPage.PHONE);
  }
}
