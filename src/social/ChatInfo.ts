import { ComFunConfig } from '../core/ComFunConfig';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { safeText, withoutLinks } from '../core/safeText';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';
import { readLinkValue, ChatLink } from './chatLinks';
import { RAW_LENGTH_FACTOR } from './ChatTypeInterface';
import { numberedCity, tokensToLinks } from './cityTokens';

/** `CHAT_LINK` ids of messages whose text arguments may be city names. */
const LINKS_WITH_CITY_NAMES: number[] = [
  ChatLink.RALLY,
  8,
  ChatLink.ASSAULT,
  ChatLink.CITY,
  ChatLink.CITY_2,
  ChatLink.CITY_WAR,
  ChatLink.CITY_WAR_2,
];

/** The function that removes markup from a message. Texts of the game itself keep theirs. */
function markupRemover(isFromPlayer: boolean, isLink: boolean): (text: string) => string {
  if (!isFromPlayer) return (text) => text;
  // A link's own text may be coloured, but must not contain further links.
  return isLink ? withoutLinks : safeText;
}

/** The text of a received message and its parameters, without markup that a player could use to imitate links. */
function safeTextsOf(
  { playerUid, text, params }: Messages['ProtoChat.ChatMessage'],
  hasValidLink: boolean,
): { text: string; params: string[] } {
  const removeMarkup = markupRemover(!!playerUid, hasValidLink);
  // A modified client could send a text of any length.
  const longest = playerUid ? RAW_LENGTH_FACTOR * numberSetting(Setting.CHAT_LENGTH) : Infinity;
  return { params: params.map(removeMarkup), text: removeMarkup(text.slice(0, longest)) };
}

/** A chat message. */
export class ChatInfo {
  nChatType = 0;
  /** Number of the message. Later messages of a channel have higher numbers. */
  nChatID = 0;
  /** Time at which the message was sent, in server seconds. */
  nChatTimestamp = 0;
  strChatText = '';
  /** Uid of the author; 0 for messages of the game. */
  nPlayerUID = 0;
  strPlayerHead = '';
  strPlayerName = '';
  nPlayerVipLv = 0;
  nFactionID = 0;
  strFactionName = '';
  nFactionJob = 0;
  strFactionFlagInfo = '';
  strFlagName = '';
  /** Id of the row in the table `CHAT_LINK`; 0 for a plain message. */
  nLinkID = 0;
  strLinkValue = '';
  aryLinkParam: string[] = [];
  nTargetPlayerUID = 0;
  nKXBlueStr = '';

  /** Takes over a received message. */
  init(message: Messages['ProtoChat.ChatMessage']): this {
    // A modified client can send an invalid link.
    const hasValidLink = message.lineId > 0 && readLinkValue(message.lineId, message.lineValue) !== null;
    const { text, params } = safeTextsOf(message, hasValidLink);
    Object.assign(this, {
      nChatType: message.channelId,
      nChatID: num(message.messageId),
      nChatTimestamp: num(message.timestamp),
      strChatText: tokensToLinks(text),
      nPlayerUID: num(message.playerUid),
      strPlayerHead: message.icon,
      strPlayerName: message.name,
      nPlayerVipLv: message.vipLv,
      nFactionID: message.factionId,
      strFactionName: message.factionName,
      nFactionJob: message.factionJob,
      strFactionFlagInfo: message.factionIconStr,
      strFlagName: message.factionIconName,
      nLinkID: message.lineId,
      strLinkValue: message.lineValue,
      nTargetPlayerUID: num(message.receiverUid),
      nKXBlueStr: message.kxBlue,
      aryLinkParam: LINKS_WITH_CITY_NAMES.includes(message.lineId) ? params.map(numberedCity) : params,
    });
    if (!hasValidLink) this.dropInvalidLink();
    return this;
  }

  /** Removes an invalid link: only its text stays, without a button. A message without a link does not change. */
  private dropInvalidLink(): void {
    // `getChatText` still needs the link's id.
    this.strChatText = this.getChatText();
    this.nLinkID = 0;
  }

  /** Text of the message. `isShort` selects the shorter text that some links have outside the chat window. */
  getChatText(isShort = false): string {
    if (this.strChatText) return this.strChatText;
    const row = this.nLinkID > 0 ? TemplateReader.getTemplateById(TemplateReader.CHAT_LINK, this.nLinkID) : undefined;
    return row ? ComFunConfig.formateMail((isShort && row.langOut) || row.lang, this.aryLinkParam) : '';
  }
}
