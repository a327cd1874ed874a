export class LoginLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static isWhitelist(): boolean {
    return false;
  }

  static checkUpdate(): void {}
}
