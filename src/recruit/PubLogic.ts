export class PubLogic {
  private static _inst: PubLogic | null = null;

  static get inst(): PubLogic {
    return (PubLogic._inst ??= new PubLogic());
  }

  m_data = { recuitLv: 0, isLevelUp: false };
  m_randomHero = 0;
  m_randomArmy = 0;
  m_randomArmyNormal = 0;

  receiveLogin(): void {}

  clearData(): void {}

  static isShowRedDot(): boolean {
    return false;
  }

  static isFreeReward(): boolean {
    return false;
  }

  static isShowHeroByRateShow(_heroId: number): boolean {
    return false;
  }

  static getOpenWishPosNumber(): number {
    return 0;
  }

  static getHeroCityID(_heroId: number): number {
    return 0;
  }

  static sendHeroGetRecruitInfoReq(): void {}

  static sendRecruitLevelReq(_init: boolean): void {}
}
