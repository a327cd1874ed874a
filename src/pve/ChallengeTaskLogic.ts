export class ChallengeTaskLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendMissionChallengeInfoReq(): void {}
}
