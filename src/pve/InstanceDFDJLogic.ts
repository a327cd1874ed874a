export class InstanceDFDJLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
