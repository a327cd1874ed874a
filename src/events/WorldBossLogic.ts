export class WorldBossLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
