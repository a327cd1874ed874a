export class ChatLogic {
  static m_nSelectChannel = 0;
  static data: unknown = null;

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendInit(): void {}

  static getShowBaseChannel(): number[] {
    return [];
  }

  static isShowRedDot(): boolean {
    return false;
  }
}
