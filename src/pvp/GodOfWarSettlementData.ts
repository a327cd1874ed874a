import { ComPublicData } from '../core/ComPublicData';
import type { RowOf, TemplateReader } from '../core/TemplateReader';

/** A tower team with its layer before and after a fight. */
export interface MovedTeam {
  index: number;
  first: number;
  layer: number;
  beforeLayer: number;
}

/** Data for the window that shows the result of a fight. */
export class GodOfWarSettlementData extends ComPublicData {
  type = 0;
  style = 0;
  changeValue = 0;
  scoreOld = 0;
  score = 0;
  /** Old place in the ranking; 0 for none. */
  rankOld = 0;
  rank = 0;
  strRewards = '';
  aryChande: MovedTeam[] = [];
  cityTm: RowOf<typeof TemplateReader.CITY> | null = null;
  officerTm: RowOf<typeof TemplateReader.CITYOFFICER> | null = null;
  /** The player beat an opponent with more power. */
  defeatStrongWithWeak = false;
}
