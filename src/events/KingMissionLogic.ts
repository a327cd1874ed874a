export class KingMissionLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static isShowRedDot(): boolean {
    return false;
  }

  static sendGetInfo(_type: number): void {}
}
