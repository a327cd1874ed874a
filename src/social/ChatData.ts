import { FunctionManage } from '../core/FunctionManage';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import type { ChatInfo } from './ChatInfo';
import { ChatTypeInterface as Channel } from './ChatTypeInterface';

const MESSAGES_PER_CHANNEL = 500;
/** `CHAT_LINK` id of news posted to the legion channel in a player's name. The player does not see his own news. */
const LEGION_NEWS_LINK = 80;

/** Chat messages of all channels. */
export class ChatData {
  /** Messages by channel, then by `nChatID`. */
  readonly m_mapData = new Map<number, Map<number, ChatInfo>>();
  /** Messages by channel, the oldest first. Updated by `updateClientData`. */
  readonly m_mapClientData = new Map<number, ChatInfo[]>();
  private readonly changedChannels = new Set<number>();

  clear(channel: number): void {
    this.m_mapData.delete(channel);
    this.m_mapClientData.delete(channel);
  }

  clearAll(): void {
    for (const channel of this.m_mapData.keys()) this.clear(channel);
  }

  /** Adds a message. Returns false if the player must not see it. */
  addChatInfo(line: ChatInfo): boolean {
    // Some news of the game are posted in a player's name. He does not see his own.
    const isOwnNews = line.nPlayerUID === CharData.playerUid && line.nLinkID === LEGION_NEWS_LINK;
    if (line.nChatType === Channel.CHAT_TYPE_LEGION && isOwnNews) return false;
    const link = line.nLinkID > 0 ? TemplateReader.getTemplateById(TemplateReader.CHAT_LINK, line.nLinkID) : undefined;
    // `level` is the level or the function that the player must have reached, such as "lv:10" or "fun:12".
    const isLinkLocked = !!link?.level && !FunctionManage.inst.IsOpenEx(link.level);
    if (isLinkLocked) return false;
    let channelMessages = this.m_mapData.get(line.nChatType);
    if (!channelMessages) this.m_mapData.set(line.nChatType, (channelMessages = new Map()));
    channelMessages.set(line.nChatID, line);
    this.changedChannels.add(line.nChatType);
    return true;
  }

  /** Deletes all messages of a player. */
  deleteChatInfo(playerUid: number): void {
    for (const [channel, messages] of this.m_mapData) {
      for (const [number, line] of messages) if (line.nPlayerUID === playerUid) messages.delete(number);
      this.changedChannels.add(channel);
    }
  }

  /**
   * Sorts the messages of each changed channel. `trim` keeps only the newest `MESSAGES_PER_CHANNEL` messages, except in
   * private chats. Omit `trim` after loading older messages: it would remove them again.
   */
  updateClientData(trim = false): void {
    for (const channel of this.changedChannels) {
      const messages = this.m_mapData.get(channel);
      if (!messages) continue;
      const sorted = [...messages.values()].sort((a, b) => a.nChatID - b.nChatID);
      const isPublic = channel < Channel.CHAT_PRIVATE_BEGIN_CHANNEL_ID;
      if (trim && isPublic) {
        const surplus = Math.max(0, sorted.length - MESSAGES_PER_CHANNEL);
        const oldestMessages = sorted.splice(0, surplus);
        for (const { nChatID } of oldestMessages) messages.delete(nChatID);
      }
      this.m_mapClientData.set(channel, sorted);
    }
    this.changedChannels.clear();
  }

  getAllData(): Map<number, ChatInfo[]> {
    return this.m_mapClientData;
  }

  getTypeData(channel: number): ChatInfo[] {
    return this.m_mapClientData.get(channel) ?? [];
  }

  getChatInfo(channel: number, id: number): ChatInfo | null {
    return this.m_mapData.get(channel)?.get(id) ?? null;
  }

  getChatInfoByIndex(channel: number, index: number): ChatInfo | null {
    return this.getTypeData(channel)[index] ?? null;
  }

  getMaxChatID(channel: number): number {
    return this.getTypeData(channel).at(-1)?.nChatID ?? 0;
  }
}
