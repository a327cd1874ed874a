/**
 * Answers with a free value of 0 and no red dot; its other methods do nothing.
 */
export class TaxesLogic {
  static data: { getFreeValue(kind: string): number } = { getFreeValue: () => 0 };

  static receiveLogin(): void {}

  static clearData(): void {}

  static isShowRedDot(): boolean {
    return false;
  }

  static sendGetInfo(): void {}
}
