import { ComPublicData } from '../../core/ComPublicData';
import type { TextId } from '../../core/texts';
import { CommonRankingItem } from './CommonRankingItem';

/** A ranking of any feature. */
export class CommonRankingParam extends ComPublicData {
  aryTitle: string[] = [];
  aryItem: CommonRankingItem[] = [];
  /** 0 without a rank. */
  nOwnRank = 0;
  pOwnItem: CommonRankingItem | null = new CommonRankingItem();
  nType = 0;
  /** The language id of a help text. */
  nHelpId: TextId = 0;
  /** The panel that shows it, and may renew it. */
  PanelId = 0;
}
