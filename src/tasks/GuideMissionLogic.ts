export class GuideMissionLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static getMissionArrInfo(): unknown[] {
    return [];
  }

  static sendGetMissionInfo(): void {}

  static check2Speed(): void {}
}
