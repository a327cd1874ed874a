import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import type { ChatInfo } from '../../social/ChatInfo';

const SECONDS_SHOWN = 30;
const MAX_LENGTH = 35;

/** Speech bubble over a berth, with the last message that its holder has written in the world chat. */
export class BerthMessage {
  private message: ChatInfo | null = null;

  constructor(private readonly view: UiComponent<'AcEvent/berth'>) {
    // The chat shows the whole text of a message that is shortened here.
    view.getChild('gp_chat').onClick(this, () => {
      if (this.isTooLong) openPanel(PanelManageIdx.CHAT_WND);
    });
  }

  private get isTooLong(): boolean {
    return (this.message?.strChatText.length ?? 0) > MAX_LENGTH;
  }

  /** Forgets the message. The bubble disappears with the next `update`. */
  clear(): void {
    this.message = null;
  }

  /** Shows a message of the holder, unless a newer one is shown. */
  receive(received: ChatInfo): void {
    const { message: shown } = this;
    const isOlder = !!shown && (received.nChatID <= shown.nChatID || received.nChatTimestamp < shown.nChatTimestamp);
    if (isOlder) return;
    this.message = received;
    this.update();
  }

  /** Shows the message for half a minute. Called every second. */
  update(): void {
    const { message, view, isTooLong } = this;
    const isVisible = !!message && CharData.time - message.nChatTimestamp < SECONDS_SHOWN;
    view.getChild('gp_chat').visible = isVisible;
    if (!isVisible) return;
    const text = message.strChatText;
    view.setPage('c_text', isTooLong);
    view.getChild('text_chat').text = isTooLong ? `${text.slice(0, MAX_LENGTH)}...` : text;
  }
}
