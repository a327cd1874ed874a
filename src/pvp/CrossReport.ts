export class CrossReport {
  static receiveLogin(): void {}

  static clearData(): void {}

  static getCurTimeDay(): number {
    return 0;
  }
}
