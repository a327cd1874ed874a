export class ActivityArrowLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static isShowRedDot(): boolean {
    return false;
  }

  static sendGetArrowScene(): void {}
}
