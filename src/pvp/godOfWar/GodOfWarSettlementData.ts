import { ComPublicData } from '../../core/ComPublicData';
import type { RowOf, TemplateReader } from '../../core/TemplateReader';

/** A tower team with its layer before and after a fight. */
export interface MovedTeam {
  index: number;
  first: number;
  layer: number;
  beforeLayer: number;
}

/**
 * The contest in which a fight was fought. The values select the display of the result window (pages of its controller
 * `c_type`).
 */
export enum SettlementType {
  GOD_OF_WAR = 0,
  PANTHEON = 2,
  TOWER = 3,
  OFFICER = 4,
}

/** What the result window shows. The values select its display (pages of its controller `c_style`). */
export enum SettlementStyle {
  MATCH = 0,
  PROMOTION = 1,
  /** A change of the score since the player's last visit, without a fight. */
  SCORE_CHANGE = 2,
  WON = 3,
  LOST = 4,
  /** A match that counts less, because the player has already fought many matches that day. */
  EXTRA_MATCH = 5,
  TEAMS_MOVED = 6,
  /** The player beat an opponent with more power. */
  UNDERDOG = 7,
}

/** Data for the window that shows the result of a fight. */
export class GodOfWarSettlementData extends ComPublicData {
  type = SettlementType.GOD_OF_WAR;
  style = SettlementStyle.MATCH;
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
