export class ResouMapData {
  static receiveLogin(): void {}

  static clearData(): void {}

  static getBuffInfo(): null {
    return null;
  }
}
