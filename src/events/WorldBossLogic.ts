export class WorldBossLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendWorldBossGetInto(): void {}

  static sendWorldBossInit(): void {}

  static sendWorldBossRankAward(): void {}
}
