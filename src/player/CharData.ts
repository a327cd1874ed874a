export class CharData {
  static time = 0;
  static loginServerTime = 0;
  static loginClickTime = 0;
  static CharloginTime = 0;
  static m_playerUid = 0;
  static playerUid = 0;
  static charName = '';
  static lv = 0;
  static vipLv = 0;
  static gold = 0;
  static armyFood = 0;
  static MountIdx = 0;
  static RMapStatus = 0;
  static RMapEasyModel = false;
  static ShowEasyModel = false;
  static isColorGoldSwitch = false;

  static receiveLogin(): void {}

  static clearData(): void {}

  static isSmallGame(): boolean {
    return false;
  }

  static initData(_reply: unknown): void {}

  static getCurServerTime(): number {
    return 0;
  }

  static getResValue(_id: number): number {
    return 0;
  }

  static getBaseAttr(_id: number): number {
    return 0;
  }

  static getAddPer(_id: number): number {
    return 0;
  }

  static getRMBExchangeColorGold(_price: number): number {
    return 0;
  }

  static ShowGoldInsufficientPopup(): void {}
}
