export class HeroLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetHeroInfo(): void {}
}
