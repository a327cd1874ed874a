import { ComPublicData } from '../../core/ComPublicData';
import type { TextId } from '../../core/texts';
import { CommonRankingItem } from './CommonRankingItem';

/** Content of a ranking window. Any feature can open one. */
export class CommonRankingParam extends ComPublicData {
  aryTitle: string[] = [];
  aryItem: CommonRankingItem[] = [];
  /** The player's own rank, 0 without a rank. */
  nOwnRank = 0;
  pOwnItem: CommonRankingItem | null = new CommonRankingItem();
  nType = 0;
  /** Id of the help text, 0 for none. */
  nHelpId: TextId = 0;
  /** The panel that has opened the ranking and may update it. */
  PanelId = 0;
}
