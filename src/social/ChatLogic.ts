import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import type { Init } from '../proto/codec';
import { Proto, type Reply, type Request } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { ChatContactData } from './ChatContactData';
import { ChatData } from './ChatData';
import { ChatInfo } from './ChatInfo';
import type { ChatParam } from './ChatParam';
import { ChatTypeInterface as Channel, isPrivate } from './ChatTypeInterface';
import { contestChannel } from './contestChannel';
import { Drafts, SentMessage } from './Drafts';

type ChatReq = Init<Request<'ProtoChat_ChatReq'>>;
type Messages = Reply<'ProtoChat_ChatReq'>['chatMessages'];

export interface ChatLine {
  /** Channel number. */
  type: number;
  text: string;
  linkType?: number;
  linkID?: number;
  linkValue?: string;
}

/** A chat message with a link. A tap on the message opens a panel or a place in the game. */
interface ChatShare {
  /** Id of the row in the table `CHAT_LINK`. */
  chatLinkID: number;
  linkText?: string;
  linkValue: string;
  /** Ids of channels, separated by commas. Default: the channels of the `CHAT_LINK` row. */
  strChannel?: number | string;
  linkType?: number;
}

/** Context of a request for earlier messages. */
interface HistoryRequest {
  channel: number;
  newest: boolean;
}

const { API } = Proto;
/** Storage key of the number of the last message seen in each private chat. */
const SEEN_KEY = 'chatSeen';
/** Context of a request that sends a link. */
const SHARE = 'share';
const E = GameEventType;
/** Value used instead of the number of a message: requests the newest messages. */
const NEWEST = -1;
/** Argument `mode` of `sendGetInfo`: requests the messages before the oldest known one. */
const OLDER = 0;
const OPENS_AT_TEXT = 108208;
const CHAT_TEXT = 1002011;
const savedSeenNumbers = () => GameLocalStorage.getJSON<Record<number, number>>(SEEN_KEY) ?? {};

/**
 * Sends and receives chat messages and notices, and keeps private chats, drafts and the numbers of seen messages.
 *
 * Each channel has a number, for example the world, the legion, or the chat with another player (`ChatTypeInterface`).
 * A private chat gets its number from the server with the first message. The client requests the newest messages of all
 * channels after the login, and the server sends each new one. Messages of a channel are numbered too: a channel has
 * unread messages if its last number is higher than the last one that the player has seen.
 */
export class ChatLogic {
  /** Maximum number of private chats in the channel list. The selected chat is listed in any case. */
  static readonly CHAT_MAX_PRIVATE_TYPE_VALUE = 20;

  private static _inst: ChatLogic | null = null;

  static get inst(): ChatLogic {
    return (ChatLogic._inst ??= new ChatLogic());
  }

  /** Chat channel shown on the main interface. */
  static m_nSelectChannel: number = Channel.CHAT_TYPE_WORLD;
  static m_data = new ChatData();
  static m_contactData: ChatContactData[] = [];
  /** Number of the last message seen, by channel. */
  static readonly m_mapRedDot = new Map<number, number>();
  static readonly drafts = new Drafts();
  /** Uids of exchange offers that have already been accepted. */
  static readonly mapItemExchangeUid = new Set<string>();

  /** Id of the legion whose messages are in the legion channel. */
  private legionOfChannel = 0;

  static get data(): ChatData {
    return ChatLogic.m_data;
  }

  receiveLogin(): void {
    GameEventManager.on(E.SCENE_CHANGE_COMPLETE, this, this.requestContestMessages);
    for (const type of [E.LEGION_UPDATE, E.LEGION_EXIT]) GameEventManager.on(type, this, this.legionChanged);
    GameEventManager.on(E.REQUEST_FAILED, this, this.requestFailed);
  }

  /** Forgets everything when the player logs out. */
  clearData(): void {
    ChatLogic.m_data.clearAll();
    ChatLogic.m_contactData = [];
    ChatLogic.m_mapRedDot.clear();
    ChatLogic.drafts.clear();
    ChatLogic.mapItemExchangeUid.clear();
    ChatLogic.m_nSelectChannel = Channel.CHAT_TYPE_WORLD;
    this.legionOfChannel = 0;
    GameEventManager.offAllCaller(this);
  }

  /**
   * Called when any request has failed; `line` is its context. A chat message may have reached the server nevertheless,
   * so its text returns to the input field only after the server has repeated all missed replies.
   */
  private requestFailed(_code: number, _errno: number, context: unknown): void {
    if (context instanceof SentMessage) Requests.afterMissed(() => ChatLogic.drafts.notArrived(context));
  }

  /** Clears the legion channel after the player has changed his legion. */
  private legionChanged(): void {
    const { legionID: newLegion } = LegionData.inst;
    if (newLegion === this.legionOfChannel) return;
    this.legionOfChannel = newLegion;
    ChatLogic.data.clear(Channel.CHAT_TYPE_LEGION);
    GameEventManager.event(E.CHAT_UPDATE, { type: Channel.CHAT_TYPE_LEGION });
    // During a login, `sendInit` requests the messages of all channels anyway.
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) return;
    if (newLegion) ChatLogic.sendGetInfo(Channel.CHAT_TYPE_LEGION, NEWEST);
    // The messages of the contest channel depend on the player's legion.
    this.requestContestMessages();
  }

  /** Requests the messages of the contest channel if the player is in a contest. */
  private requestContestMessages(): void {
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.HEGEMONY) ChatLogic.sendGetInfo(contestChannel(), NEWEST);
  }

  // Channels that the player can see

  /**
   * Channels that the player can read now, except private chats. Contests (scene `HEGEMONY`) and seasons have a channel
   * of their own, which comes first. In a contest within this server, the world channel is hidden.
   */
  static getBaseChannel(): number[] {
    const withoutWorld = [Channel.CHAT_TYPE_SYSTEM, Channel.CHAT_TYPE_KFZC, Channel.CHAT_TYPE_LEGION];
    const withWorld = [Channel.CHAT_TYPE_WORLD, ...withoutWorld];
    const isSeason = CrossServerLogic.inst.isCrossService();
    const isInContest = ManageBasis.SceneManage.CurrSceneID === SceneType.HEGEMONY;
    if (isInContest) {
      const channel = contestChannel();
      const isFourServerWar = channel === Channel.CHAT_TYPE_WDTX;
      return [channel, ...(isSeason || isFourServerWar ? withWorld : withoutWorld)];
    }
    if (isSeason) return [Channel.CHAT_TYPE_FW_CROWW, ...withWorld];
    const isSeasonNear = !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.CROSSSERVICE_PREHEAT);
    return isSeasonNear ? [Channel.CHAT_TYPE_CROSS_SERVER, ...withWorld] : withWorld;
  }

  /**
   * Channels in the chat's list. The channel of the field map is listed only after the player has unlocked that map.
   */
  static getShowBaseChannel(): number[] {
    const channels = ChatLogic.getBaseChannel();
    return FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP)
      ? channels
      : channels.filter((channel) => channel !== Channel.CHAT_TYPE_KFZC);
  }

  // Requesting and storing earlier messages

  /** Requests the newest messages of all channels after the login. */
  static sendInit(): void {
    for (let channel: number = Channel.CHAT_TYPE_WORLD; channel < Channel.CHAT_TYPE_PRIVATE; channel++)
      ChatLogic.sendGetInfo(channel, NEWEST);
    ChatLogic.sendGetInfo(Channel.CHAT_TYPE_FW_CROWW, NEWEST);
    ChatLogic.sendGetInfo(Channel.CHAT_TYPE_CROSS_SERVER, NEWEST);
    ChatLogic.sendGetRecentContacts();
    ChatLogic.sendGetInfo(Channel.CHAT_TYPE_KFZC, NEWEST);
  }

  /** Requests the newest messages of a channel (`NEWEST`), or the ones before the oldest message that is known. */
  static sendGetInfo(channelId: number, mode = OLDER, receiverUid = 0): void {
    const newest = mode === NEWEST;
    const oldestKnown = newest ? undefined : ChatLogic.data.getChatInfoByIndex(channelId, 0);
    // Messages that only this client has added have a number with decimals, which the server does not know.
    const messageId = oldestKnown ? Math.floor(oldestKnown.nChatID) : NEWEST;
    const context: HistoryRequest = { channel: channelId, newest };
    const once = `${channelId}:${receiverUid}:${LegionData.inst.legionID}`;
    Requests.send(API.ProtoChat_ChatGetMsgReq, { channelId, messageId, receiverUid }, { once, context });
  }

  /** Adds requested messages to their channels. The newest messages replace what the channel has. */
  static recvGetInfo({ chatMessages }: Reply<'ProtoChat_ChatGetMsgReq'>): void {
    const request = Requests.answered as HistoryRequest | undefined;
    if (request?.newest) ChatLogic.data.clear(request.channel);
    const messages = ChatLogic.store(chatMessages, { dropsOldest: request?.newest });
    const channelsOfMessages = new Set(messages.map((line) => line.nChatType));
    for (const channel of channelsOfMessages) ChatLogic.markEarlierAsRead(channel);
    // The requested channel may have no messages, but its old ones were cleared.
    const changedChannels = new Set(request ? [request.channel, ...channelsOfMessages] : channelsOfMessages);
    for (const type of changedChannels) GameEventManager.event(E.CHAT_UPDATE, { type });
  }

  /** Earlier messages count as read, except those of a private chat that came while the player was away. */
  private static markEarlierAsRead(channel: number): void {
    const lastRead = isPrivate(channel) ? savedSeenNumbers()[channel] : ChatLogic.data.getMaxChatID(channel);
    ChatLogic.updateRedDot(channel, lastRead);
  }

  /**
   * Stores received messages and moves the private chats that they belong to up in the list. After a request for older
   * messages, `dropsOldest` must not be set: it would remove them at once.
   */
  private static store(messages: Messages, { dropsOldest = false } = {}): ChatInfo[] {
    const stored = messages.map((message) => new ChatInfo().init(message));
    for (const line of stored) {
      const isVisible = ChatLogic.data.addChatInfo(line);
      const isPrivateMessage = line.nChatType >= Channel.CHAT_PRIVATE_BEGIN_CHANNEL_ID;
      if (isVisible && isPrivateMessage) ChatLogic.moveChatUp(line);
    }
    ChatLogic.data.updateClientData(dropsOldest);
    return stored;
  }

  /** Moves the private chat of a message up in the list, or adds the chat. */
  private static moveChatUp(line: ChatInfo): void {
    ChatLogic.addContactData(line);
    const otherPlayer = line.nPlayerUID === CharData.playerUid ? line.nTargetPlayerUID : line.nPlayerUID;
    ChatLogic.updateContactTimestamp(otherPlayer, line.nChatTimestamp, line.nChatType);
  }

  // Sending messages

  /**
   * Sends a message. Returns false if the message cannot be sent. The chat shows the message when the server returns
   * it. `typed` is set if the text comes from the input field.
   */
  static sendChatInfo(line: ChatLine, typed?: SentMessage): boolean {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.CHAT_USE)) {
      const neededLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.CHAT_USE);
      prompt(OPENS_AT_TEXT, neededLevel, TemplateReader.getLanguageById(CHAT_TEXT));
      return false;
    }
    const request = ChatLogic.requestFor(line);
    if (!request) return false;
    if (line.type === Channel.CHAT_TYPE_LEGION && !LegionData.isHaveLegion()) {
      prompt(Text.JOIN_LEGION_FIRST);
      return false;
    }
    // Some platforms check the text themselves, and then let it be sent.
    if (typeof hostPage.checkSDKFilterDirtyWords === 'function') {
      hostPage.checkSDKFilterDirtyWords(request, (passed: ChatReq) => ChatLogic.doSendChatInfo(passed, typed));
      return true;
    }
    return ChatLogic.doSendChatInfo(request, typed);
  }

  /** The request that sends a message. Null for a private chat that has been removed. */
  private static requestFor({ type, text, linkType, linkID, linkValue }: ChatLine): ChatReq | null {
    const request: ChatReq = { channelId: type, text };
    if (linkType) request.lineType = linkType;
    if (linkID) request.lineId = linkID;
    if (linkValue) request.lineValue = linkValue;
    if (isPrivate(type)) {
      const contact = ChatLogic.m_contactData.find(({ nChannelID }) => nChannelID === type);
      if (!contact) return null;
      request.receiverUid = contact.nPlayerUID;
    }
    // The host page can add data of its own to each message.
    if (typeof hostPage.getChatExt === 'function') request.ext = String(hostPage.getChatExt());
    return request;
  }

  static doSendChatInfo(this: void, request: ChatReq, typed?: SentMessage): boolean {
    return Requests.send(API.ProtoChat_ChatReq, request, { context: request.lineId ? SHARE : typed });
  }

  /** Marks the typed message of the answered request as arrived. Call this in handlers of replies to chat requests. */
  static typedArrived(): void {
    if (Requests.answered instanceof SentMessage) ChatLogic.drafts.arrived(Requests.answered);
  }

  /**
   * Receives new messages, the player's own included. His own ones arrive twice, with the reply and with the channel's
   * messages, so known messages are skipped.
   */
  static recvSendInfo({ chatMessages }: Reply<'ProtoChat_ChatReq'>): void {
    const newMessages = chatMessages.filter((line) => !ChatLogic.data.getChatInfo(line.channelId, num(line.messageId)));
    const stored = ChatLogic.store(newMessages, { dropsOldest: true });
    if (Requests.answered === SHARE) prompt(Text.SHARED);
    // A typed text that has arrived must not return to the input field.
    ChatLogic.typedArrived();
    if (!stored.length) return;
    // A reply may contain messages of several channels: raise one event for each channel.
    for (const type of new Set(stored.map((line) => line.nChatType))) {
      const hasOwnMessage = stored.some((line) => line.nChatType === type && line.nPlayerUID === CharData.playerUid);
      GameEventManager.event(E.CHAT_UPDATE, { type, refreshList: hasOwnMessage });
    }
    GameEventManager.event(E.CHAT_RED_DOT_UPDATE);
  }

  /** Sends a message with a link to all channels of its `CHAT_LINK` row, or to those named in `share`. */
  static sendChatLinkInfo(share: ChatShare): void {
    if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.CHAT_USE)) return;
    const row = TemplateReader.getTemplateById(TemplateReader.CHAT_LINK, share.chatLinkID);
    if (!row) return;
    const text = share.linkText ? ComFunConfig.formate(row.lang, share.linkText) : row.lang;
    for (const channel of splitList(share.strChannel ?? row.channel)) {
      ChatLogic.sendChatInfo({
        type: Number(channel),
        text,
        linkID: share.chatLinkID,
        linkValue: share.linkValue,
        linkType: share.linkType,
      });
    }
  }

  /** Adds a system message, which only this player sees, to each channel of the `CHAT_LINK` row. */
  static ShowPromptChat(linkId: number): void {
    const row = TemplateReader.getTemplateById(TemplateReader.CHAT_LINK, linkId);
    const channels = row ? splitList(row.channel).map(Number) : [];
    for (const nChatType of channels) {
      ChatLogic.data.addChatInfo(
        Object.assign(new ChatInfo(), {
          nChatType,
          // Sorts the message behind the newest one without using a number that the server will give.
          nChatID: ChatLogic.data.getMaxChatID(nChatType) + 0.01,
          nChatTimestamp: Math.round(CharData.time),
          nLinkID: linkId,
          strPlayerName: 'sysMessage',
        }),
      );
    }
    ChatLogic.data.updateClientData();
    for (const type of channels) GameEventManager.event(E.CHAT_UPDATE, { type });
  }

  // Red dots for unread messages

  /** Whether a channel has unread messages. Only private chats show them. */
  static isShowRedDotByType(channel: number): boolean {
    if (channel < Channel.CHAT_PRIVATE_BEGIN_CHANNEL_ID || !FunctionManage.inst.IsOpen(FunctionManageIdx.CHAT_VIEW))
      return false;
    const seenNumber = ChatLogic.m_mapRedDot.get(channel);
    return seenNumber === undefined || seenNumber < ChatLogic.data.getMaxChatID(channel);
  }

  static isShowRedDot(): boolean {
    const privateChats = ChatLogic.m_contactData
      .slice(0, ChatLogic.CHAT_MAX_PRIVATE_TYPE_VALUE)
      .map(({ nChannelID }) => nChannelID);
    return [...ChatLogic.getShowBaseChannel(), ...privateChats].some(ChatLogic.isShowRedDotByType);
  }

  /** Marks the messages of a channel up to number `id` as seen. Private chats keep this number for the next login. */
  static updateRedDot(channel: number, newlySeen = 0): void {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.CHAT_VIEW)) return;
    const seen = ChatLogic.m_mapRedDot.get(channel) ?? 0;
    ChatLogic.m_mapRedDot.set(channel, Math.max(seen, newlySeen));
    if (newlySeen > seen && isPrivate(channel))
      GameLocalStorage.setJSON(SEEN_KEY, { ...savedSeenNumbers(), [channel]: newlySeen });
    GameEventManager.event(E.CHAT_RED_DOT_UPDATE);
  }

  // Private chats

  static sendGetRecentContacts(): void {
    Requests.send(API.ProtoChat_ChatRecentContactsReq);
  }

  /**
   * Replaces the private chats by the server's list. Chats without a message are kept, because the server does not know
   * them.
   */
  static recvGetRecentContacts(reply: Reply<'ProtoChat_ChatRecentContactsReq'>): void {
    const received = reply.recentContacts.map((contact) => new ChatContactData().init(contact));
    const isReceived = ({ nPlayerUID }: ChatContactData) => received.some((chat) => chat.nPlayerUID === nPlayerUID);
    const withoutMessages = ChatLogic.m_contactData.filter((chat) => isWithoutMessages(chat) && !isReceived(chat));
    ChatLogic.m_contactData = [...withoutMessages, ...received].sort(ChatLogic.sortContactData);
    for (const { nChannelID } of received) ChatLogic.sendGetInfo(nChannelID, NEWEST);
    GameEventManager.eventMsg(API.ProtoChat_ChatRecentContactsReq, reply);
  }

  /** Sorts chats without messages first, then by the latest message. */
  static sortContactData(this: void, a: ChatContactData, b: ChatContactData): number {
    return Number(isWithoutMessages(b)) - Number(isWithoutMessages(a)) || b.nTimestamp - a.nTimestamp;
  }

  /** Lists a private chat with the author of a message, if there is none yet. Returns whether one was added. */
  static addContactData(line: ChatInfo): boolean {
    const isOwnMessage = line.nPlayerUID === CharData.playerUid;
    if (isOwnMessage || ChatLogic.m_contactData.some(({ nPlayerUID }) => nPlayerUID === line.nPlayerUID)) return false;
    ChatLogic.m_contactData.push(new ChatContactData().initByChatInfo(line));
    ChatLogic.m_contactData.sort(ChatLogic.sortContactData);
    GameEventManager.event(E.CHAT_CONTACT_UPDATE);
    return true;
  }

  /** Updates a private chat after a message. A new chat gets its channel number with its first message. */
  static updateContactTimestamp(playerUid: number, time: number, channel: number): void {
    const chat = ChatLogic.m_contactData.find(({ nPlayerUID }) => nPlayerUID === playerUid);
    if (!chat) return;
    const lastChannelID = chat.nChannelID;
    chat.nChannelID = channel;
    chat.nTimestamp = Math.max(chat.nTimestamp, time);
    ChatLogic.m_contactData.sort(ChatLogic.sortContactData);
    if (lastChannelID !== channel)
      GameEventManager.event(E.CHAT_CONTACT_CHANGE, { lastChannelID, curChannelID: channel });
    GameEventManager.event(E.CHAT_CONTACT_UPDATE);
  }

  /** Returns the channel of the private chat with a player, and creates it if necessary. */
  static addLocalContactData({ nPlayerUID, strPlayerName }: Pick<ChatParam, 'nPlayerUID' | 'strPlayerName'>): number {
    const known = ChatLogic.m_contactData.find((contact) => contact.nPlayerUID === nPlayerUID);
    if (known) return known.nChannelID;
    ChatLogic.clearLocalContactData();
    ChatLogic.m_contactData.unshift(Object.assign(new ChatContactData(), { nPlayerUID, strName: strPlayerName }));
    return Channel.CHAT_TYPE_PRIVATE;
  }

  /** Removes private chats in which nobody has written. */
  static clearLocalContactData(): void {
    ChatLogic.m_contactData = ChatLogic.m_contactData.filter((chat) => !isWithoutMessages(chat));
  }

  // Accepted exchange offers and deleted messages

  static recvItemExchangeItemUids({ uids, playerUid }: Reply<'ProtoChat_ChatItemExchangeItemUidsReq'>): void {
    for (const uid of splitList(uids)) ChatLogic.mapItemExchangeUid.add(uid);
    if (num(playerUid) && num(playerUid) === CharData.playerUid) prompt(Text.EXCHANGED);
  }

  static recvChatDelete({ playerUid }: Reply<'ProtoChat_ChatDeleteReq'>): void {
    ChatLogic.data.deleteChatInfo(num(playerUid));
    ChatLogic.data.updateClientData();
    GameEventManager.event(E.CHAT_UPDATE);
  }
}

/** Whether nobody has written in a private chat yet. */
function isWithoutMessages({ nChannelID }: ChatContactData): boolean {
  return nChannelID === Channel.CHAT_TYPE_PRIVATE;
}
