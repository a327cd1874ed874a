export class MailLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static isShowRedDot(): boolean {
    return false;
  }
}
