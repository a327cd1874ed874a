import { ComPublicData } from '../core/ComPublicData';

/** `tab` is the channel; with that of private talks the other player is named. */
export class ChatParam extends ComPublicData {
  nPlayerUID = 0;
  strPlayerName = '';

  override reset(): void {
    super.reset();
    this.nPlayerUID = 0;
    this.strPlayerName = '';
  }
}
