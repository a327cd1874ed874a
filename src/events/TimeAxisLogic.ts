export class TimeAxisLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
