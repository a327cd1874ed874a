import type { ChatInfo } from './ChatInfo';

export class ChatLogic {
  static m_nSelectChannel = 0;
  /** Lines by channel, the oldest first. */
  static m_data: { m_mapClientData: Map<number, ChatInfo[]> } = { m_mapClientData: new Map() };

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendInit(): void {}

  static getShowBaseChannel(): number[] {
    return [];
  }

  static isShowRedDot(): boolean {
    return false;
  }

  static getChatText(line: ChatInfo, _strip = false): string {
    return line.strChatText;
  }
}
