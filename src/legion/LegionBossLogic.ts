export class LegionBossLogic {
  private static _inst: LegionBossLogic | null = null;

  static get inst(): LegionBossLogic {
    return (LegionBossLogic._inst ??= new LegionBossLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  legionBossInfoUpData(): void {}
}
