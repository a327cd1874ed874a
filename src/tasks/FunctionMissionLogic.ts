export class FunctionMissionLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetMissionInfo(): void {}
}
