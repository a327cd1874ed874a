import { ComPublicData } from '../core/ComPublicData';
import { BuyType } from './BuyType';
import type { Drawn } from './drawnReward';
import { PubTab } from './PubTab';

/** Parameters of the window that shows the heroes, troops and items of a draw. */
export class PubShowParam extends ComPublicData {
  override tab: PubTab = PubTab.Senior;
  buyType: number = BuyType.ONE;
  reward: Drawn[] = [];
  /** Additional rewards of the draw, as texts "type:id:count". */
  gift: string[] = [];
}

/** Parameters of the window where the player makes his wishes for a pool. */
export class PubWishParam extends ComPublicData {
  override tab: PubTab = PubTab.Senior;
  /** Grade whose tab opens: "a", "s", "ss" or "sss". Empty for the first tab. */
  strBoxType = '';
  /** Whether the recommended line-ups open at once over the window. */
  isShowLineup = false;
}

export class PubKakuPreviewData extends ComPublicData {
  override tab: PubTab = PubTab.Senior;
  /**
   * Number (`card`) of the set of heroes to show, in the current season of the four servers; 0 for the set of the
   * running event.
   */
  cardBao = 0;
}
