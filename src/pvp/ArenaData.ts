export class ArenaData {
  private static _inst: ArenaData | null = null;

  static get inst(): ArenaData {
    return (ArenaData._inst ??= new ArenaData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  /** The last rank that is counted. */
  static maxLengthRank = Infinity;

  /** What a rank is called when it lies outside the list. */
  static getIsBelongOhter(rank: number): string {
    return String(rank);
  }

  static transRank(rank: number): string {
    return String(rank);
  }

  /** The reward of a rank: kind, item and amount. */
  static getReardByRank(_rank: number): string[] {
    return ['', '0', '0'];
  }
}
