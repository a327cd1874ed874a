export class ManorLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetManorInfo(_playerUid: number): void {}

  static isHomeBoomRedDot(): boolean {
    return false;
  }

  static isShowTerritoryRedDot(): boolean {
    return false;
  }

  static sendManorAcqSilverFoodAndResourcesReq(_landId: number): void {}
}
