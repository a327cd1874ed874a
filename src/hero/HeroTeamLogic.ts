export class HeroTeamLogic {
  private static _inst: HeroTeamLogic | null = null;

  static get inst(): HeroTeamLogic {
    return (HeroTeamLogic._inst ??= new HeroTeamLogic());
  }

  /** Saved teams by battle type: the uids of their places. */
  m_aryTeam: Record<number, string> = {};

  static receiveLogin(): void {}

  static clearData(): void {}

  static init(_reply: unknown): void {}
}
