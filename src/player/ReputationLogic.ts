export class ReputationLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetInfo(): void {}

  static isShowRedDot(): boolean {
    return false;
  }
}
