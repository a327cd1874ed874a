export class ActivityDailyGiftLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendDailyGift(): void {}
}
