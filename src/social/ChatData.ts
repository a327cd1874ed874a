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
  private readonly changed = new Set<number>();

  clear(channel: number): void {
    this.m_mapData.delete(channel);
    this.m_mapClientData.delete(channel);
  }

  clearAll(): void {
    for (const channel of this.m_mapData.keys()) this.clear(channel);
  }

  /** Adds a message. Returns false if the player must not see it. */
  addChatInfo(line: ChatInfo): boolean {
    if (
      line.nChatType === Channel.CHAT_TYPE_LEGION &&
      line.nPlayerUID === CharData.playerUid &&
      line.nLinkID === LEGION_NEWS_LINK
    )
      return false;
    const level = line.nLinkID > 0 && TemplateReader.getTemplateById(TemplateReader.CHAT_LINK, line.nLinkID)?.level;
    if (level && !FunctionManage.inst.IsOpenEx(level)) return false;
    let lines = this.m_mapData.get(line.nChatType);
    if (!lines) this.m_mapData.set(line.nChatType, (lines = new Map()));
    lines.set(line.nChatID, line);
    this.changed.add(line.nChatType);
    return true;
  }

  deleteChatInfo(playerUid: number): void {
    for (const [channel, lines] of this.m_mapData) {
      for (const [id, line] of lines) if (line.nPlayerUID === playerUid) lines.delete(id);
      this.changed.add(channel);
    }
  }

  /**
   * Sorts the messages of each changed channel. `trim` keeps only the newest `MESSAGES_PER_CHANNEL` messages, except in
   * private chats. Omit `trim` after loading older messages: it would remove them again.
   */
  updateClientData(trim = false): void {
    for (const channel of this.changed) {
      const lines = this.m_mapData.get(channel);
      if (!lines) continue;
      const sorted = [...lines.values()].sort((a, b) => a.nChatID - b.nChatID);
      if (trim && channel < Channel.CHAT_PRIVATE_BEGIN_CHANNEL_ID)
        for (const line of sorted.splice(0, sorted.length - MESSAGES_PER_CHANNEL)) lines.delete(line.nChatID);
      this.m_mapClientData.set(channel, sorted);
    }
    this.changed.clear();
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
