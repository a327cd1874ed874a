/**
 * One row of a ranking: name, score and rewards. An empty text means no value. The name can contain the legion's flag
 * and a head, joined by ",".
 */
export class CommonRankingItem {
  aryParam: string[] = [];
  /** The player whose profile opens after a tap on the head. */
  additionaParam?: { playerUID: number };
}
