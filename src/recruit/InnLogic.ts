export class InnLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendHeroGetInnInfoReq(): void {}

  static isShowRedDot(): boolean {
    return false;
  }
}
