/**
 * Accepts login, clearing and information requests without doing anything.
 */
export class TacticalLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendMissionChallengeInfoReq(): void {}
}
