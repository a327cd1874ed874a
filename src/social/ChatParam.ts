import { ComPublicData } from '../core/ComPublicData';

/** Parameters of the chat window. `tab` is the channel. The other fields name the other player of a private chat. */
export class ChatParam extends ComPublicData {
  nPlayerUID = 0;
  strPlayerName = '';

  override reset(): void {
    super.reset();
    this.nPlayerUID = 0;
    this.strPlayerName = '';
  }
}
