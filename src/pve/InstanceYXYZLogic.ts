export class InstanceYXYZLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
