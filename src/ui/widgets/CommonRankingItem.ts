/** One row: name (with the legion's flag and a head, joined by ","), score, rewards. An empty text is no value. */
export class CommonRankingItem {
  aryParam: string[] = [];
  /** Whose profile the head opens. */
  additionaParam?: { playerUID: number };
}
