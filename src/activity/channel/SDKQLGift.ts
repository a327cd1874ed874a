/*
 * Shows a picture page without filling rewards, since no setting is passed.
 */
import { VarnPicturePage } from './VarnPicturePage';

export class SDKQLGift extends VarnPicturePage {
  constructor() {
    super('Com_qlgift', 'Varnql.png');
  }
}
