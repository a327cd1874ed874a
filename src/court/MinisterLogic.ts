export class MinisterLogic {
  private static _inst: MinisterLogic | null = null;

  static get inst(): MinisterLogic {
    return (MinisterLogic._inst ??= new MinisterLogic());
  }

  /** Who holds which post at the court. */
  readonly m_mapData = new Map<number, { playerUID: number; playerName?: string }>();

  receiveLogin(): void {}

  clearData(): void {}

  getMinisterDataByMinisterID(post: number) {
    return this.m_mapData.get(post);
  }

  getOwnMinisterID(): number {
    return 0;
  }

  static sendGetWorship(): void {}
}
