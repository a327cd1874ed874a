export class LegionBossData {
  private static _inst: LegionBossData | null = null;

  static get inst(): LegionBossData {
    return (LegionBossData._inst ??= new LegionBossData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  IsShowRedPoint(): boolean {
    return false;
  }
}
