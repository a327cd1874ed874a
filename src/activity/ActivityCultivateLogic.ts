export class ActivityCultivateLogic {
  /** The highest tab that is open. */
  static getMaxTab(_type: number): number {
    return 1;
  }

  static getBought(_type: number, _tab: number): boolean {
    return false;
  }

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendCultivateGetReq(_tab: number, _index: number): void {}
}
