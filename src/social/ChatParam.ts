import { ComPublicData } from '../core/ComPublicData';

/** `tab` is the channel. For a private chat, the record also names the other player. */
export class ChatParam extends ComPublicData {
  nPlayerUID = 0;
  strPlayerName = '';

  override reset(): void {
    super.reset();
    this.nPlayerUID = 0;
    this.strPlayerName = '';
  }
}
