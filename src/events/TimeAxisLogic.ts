export class TimeAxisLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static isShowRedDot(): boolean {
    return false;
  }
}
