export class PalaceLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static IsShowVisitRed(): boolean {
    return false;
  }

  static isShowGTPop(): boolean {
    return false;
  }

  static sendeGetMinisterPowerUp(_itemId: number): void {}

  static sendGetBaseFactionKingTreasureInfo(): void {}

  static sendCityPosKingGift(_type: number): void {}
}
