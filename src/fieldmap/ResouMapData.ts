export class ResouMapData {
  static receiveLogin(): void {}

  static clearData(): void {}

  static getBuffInfo(): Record<string, number> | null {
    return null;
  }
}
