export class GodHeroLogic {
  private static _inst: GodHeroLogic | null = null;

  static get inst(): GodHeroLogic {
    return (GodHeroLogic._inst ??= new GodHeroLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  getGodBoxRedp(): boolean {
    return false;
  }

  getSeverMissionRedPoint(): boolean {
    return false;
  }

  getWeekRedPoint(): boolean {
    return false;
  }

  static sendUpdateGodHeroRank(): void {}

  static sendGodHeroRankReq(_kind: number): void {}

  static sendHeroAttackResetReq(_type: number): void {}
}
