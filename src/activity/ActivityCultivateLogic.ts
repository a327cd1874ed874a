export class ActivityCultivateLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendCultivateGetReq(_tab: number, _index: number): void {}
}
