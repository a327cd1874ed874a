export class ActivitySignLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetSignInfo(): void {}

  static isShowRedDot(): boolean {
    return false;
  }
}
