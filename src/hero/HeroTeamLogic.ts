export class HeroTeamLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static init(_reply: unknown): void {}
}
