export class TowerData {
  private static _inst: TowerData | null = null;

  static get inst(): TowerData {
    return (TowerData._inst ??= new TowerData());
  }

  selfTeam: unknown[] = [];

  receiveLogin(): void {}

  clearData(): void {}

  getGroupIdx(_uid: number): number {
    return -1;
  }
}
