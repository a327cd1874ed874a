export class PlayerGroupsData {
  private static _inst: PlayerGroupsData | null = null;

  static get inst(): PlayerGroupsData {
    return (PlayerGroupsData._inst ??= new PlayerGroupsData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  getAutoGroupsArr(_autoState: number, _withIdle = false): object[] {
    return [];
  }
}
