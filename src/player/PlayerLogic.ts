export class PlayerLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static dealBattleSyncDelayCache(): void {}

  static sendPlayerLogPanel(_text: string): void {}

  static sendBuildSkin(): void {}

  static sendPlayerGetDiamondInfo(): void {}

  static sendFreeBox(): void {}

  static sendPlayerFunctionLvRewardReq(): void {}

  static sendWuShengUpgrade(_type: number): void {}
}
