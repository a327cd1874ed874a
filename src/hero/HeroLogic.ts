export class HeroLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetHeroInfo(): void {}

  static sendHeroOneKeyTrain(_heroUid: number): void {}

  static getIsShowHero(_heroId: number, _countSouls = true): boolean {
    return false;
  }
}
