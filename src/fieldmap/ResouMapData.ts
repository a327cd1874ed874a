/** A march on the map. */
export interface March {
  aimsData: { point: { x: number; y: number }; ResTM?: { name: string; lv: number } };
}

export class ResouMapData {
  /** The group whose march the player directs. */
  static CurrTeamUid = 0;

  static receiveLogin(): void {}

  static clearData(): void {}

  static IsTechUnlocked(_tech: number | string): boolean {
    return false;
  }

  static getBuffInfo(): Record<string, number> | null {
    return null;
  }

  /** The march of one of the player's groups. */
  static getMarchingDataByGroupUid(_groupUid: number, _map = 0): March | null {
    return null;
  }
}
