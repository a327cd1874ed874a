export class HeroLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetHeroInfo(): void {}

  static sendHeroOneKeyTrain(_heroUid: number): void {}
}
