import { VarnPicturePage } from './VarnPicturePage';
import { PlatformPage } from './PlatformPage';

const NAME_GIFT_SETTING = 105047;

/** Gift for registering a name with the platform. */
export class SDKNameGift extends VarnPicturePage {
  constructor() {
    super('Com_namegift', 'Varnname.png', NAME_GIFT_SETTING, PlatformPage.NAME);
  }
}
