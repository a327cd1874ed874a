/** One of the player's teams in the tower. */
export interface TowerTeam {
  index: number;
  /** Uids by place, -1 for an empty one. */
  heroStr: string;
}

export class TowerData {
  private static _inst: TowerData | null = null;

  static get inst(): TowerData {
    return (TowerData._inst ??= new TowerData());
  }

  selfTeam: TowerTeam[] = [];

  receiveLogin(): void {}

  clearData(): void {}

  /** The team that holds a hero, by his uid. */
  getGroupIdx(uid: number): number | undefined {
    return this.selfTeam.find(({ heroStr }) => heroStr.split(',').map(Number).includes(uid))?.index;
  }
}
