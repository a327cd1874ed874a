export class InstanceBZLLLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
