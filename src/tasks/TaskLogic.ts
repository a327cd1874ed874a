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

  static getTaskCityExp(): number {
    return 0;
  }
}
