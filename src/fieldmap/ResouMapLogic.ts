export class ResouMapLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendTreasureGetPlayerMarchRouteInfo(): void {}

  static sendGetStartAreaInfo(): void {}
}
