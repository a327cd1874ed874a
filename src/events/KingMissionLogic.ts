export class KingMissionLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static isShowRedDot(): boolean {
    return false;
  }

  static sendGetInfo(_type: number): void {}

  static starTime = 0;
  static endTime = 0;

  static getCurPlanName(): string {
    return '';
  }
}
