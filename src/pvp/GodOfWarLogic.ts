/**
 * Static entry points whose bodies do nothing, so calling them changes no state.
 */
export class GodOfWarLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendClashEmbattleReq(_teams: string): void {}
}
