export class ActivityGetBackLogic {
  static rate = 0;

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetBackInfo(): void {}
}
