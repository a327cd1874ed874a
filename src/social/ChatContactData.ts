import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';
import type { ChatInfo } from './ChatInfo';
import { ChatTypeInterface } from './ChatTypeInterface';

/** Another player with whom the player has a private chat. */
export class ChatContactData {
  nPlayerUID = 0;
  strHead = '';
  nVipLv = 0;
  strName = '';
  /** Time of the last message, in server seconds. */
  nTimestamp = 0;
  nChannelID: number = ChatTypeInterface.CHAT_TYPE_PRIVATE;

  /** Takes over a private chat of the server's list. */
  init(contact: Messages['ProtoChat.ChatContact']): this {
    return Object.assign(this, {
      nPlayerUID: num(contact.receiverUid),
      strHead: String(contact.icon),
      nVipLv: contact.vipLv,
      strName: contact.name,
      nTimestamp: num(contact.lastContactTime),
      nChannelID: contact.channelId,
    });
  }

  /** Begins a private chat with the author of a message. */
  initByChatInfo(line: ChatInfo): this {
    return Object.assign(this, {
      nPlayerUID: line.nPlayerUID,
      strHead: line.strPlayerHead,
      nVipLv: line.nPlayerVipLv,
      strName: line.strPlayerName,
      nTimestamp: line.nChatTimestamp,
      nChannelID: line.nChatType,
    });
  }
}
