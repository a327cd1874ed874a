export class ActivityDailyGiftLogic {
  /** What the player has paid today. */
  static payNum = 0;

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendDailyGift(): void {}
}
