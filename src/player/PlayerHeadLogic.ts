export class PlayerHeadLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static versionUpgrade(_record: unknown): void {}
}
