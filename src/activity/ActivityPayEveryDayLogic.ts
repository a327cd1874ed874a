export class ActivityPayEveryDayLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
