export class GodOfWarData {
  private static _inst: GodOfWarData | null = null;

  static get inst(): GodOfWarData {
    return (GodOfWarData._inst ??= new GodOfWarData());
  }

  strHeroTeam = '';
  aryRedRewards: unknown[] = [];

  receiveLogin(): void {}

  clearData(): void {}
}
