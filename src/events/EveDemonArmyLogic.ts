export class EveDemonArmyLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendDemonArmyTrialInfo(): void {}

  static sendDemonArmyTrialRank(): void {}
}
