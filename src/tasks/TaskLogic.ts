export class TaskLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetInfo(): void {}

  static sendCityWarorBattleInfo(): void {}

  static getTaskData(_id: number): null {
    return null;
  }

  static isShowRedDot(): boolean {
    return false;
  }

  static m_cityWarorBattleTask: { citywarIndex: string } | null = null;

  static getDailyCurAvailableExp(): number {
    return 0;
  }

  /** Whether today still holds a reward for kills: 0 in city wars, 1 on the field map. */
  static getCityOrBattleFiled(_kind = 0): boolean {
    return false;
  }

  static getTaskCityExp(): number {
    return 0;
  }
}
