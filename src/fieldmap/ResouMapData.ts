export class ResouMapData {
  static receiveLogin(): void {}

  static clearData(): void {}

  static IsTechUnlocked(_tech: number | string): boolean {
    return false;
  }

  static getBuffInfo(): Record<string, number> | null {
    return null;
  }
}
