export class InstanceYXSLLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetYXSLInfo(): void {}
}
