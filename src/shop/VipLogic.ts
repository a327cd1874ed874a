export class VipLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetInfo(): void {}

  static sendGetBuyCount(): void {}
}
