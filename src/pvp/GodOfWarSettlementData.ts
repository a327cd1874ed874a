import { ComPublicData } from '../core/ComPublicData';
import type { RowOf, TemplateReader } from '../core/TemplateReader';

/** One team of the tower, before and after a fight. */
export interface MovedTeam {
  index: number;
  first: number;
  layer: number;
  beforeLayer: number;
}

/** What a fight for points has changed. */
export class GodOfWarSettlementData extends ComPublicData {
  /** 0 God of War, 2 pantheon, 3 tower, 4 city officer. */
  type = 0;
  /** 2 a change of the score alone, 3 won, 4 lost, 5 a match that counts less, 6 teams moved. */
  style = 0;
  changeValue = 0;
  scoreOld = 0;
  score = 0;
  /** 0 is no place. */
  rankOld = 0;
  rank = 0;
  strRewards = '';
  aryChande: MovedTeam[] = [];
  cityTm: RowOf<typeof TemplateReader.CITY> | null = null;
  officerTm: RowOf<typeof TemplateReader.CITYOFFICER> | null = null;
  /** A stronger opponent was beaten. */
  defeatStrongWithWeak = false;
}
