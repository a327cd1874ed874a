export class DebugMsg {
  static receiveLogin(): void {}

  static clearData(): void {}

  static getWmapPowerShow(): boolean {
    return true;
  }
}
