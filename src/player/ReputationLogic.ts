export class ReputationLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetInfo(): void {}
}
