import { ComPublicData } from '../core/ComPublicData';
import type { Drawn } from './drawRecord';
import { PubTab } from './PubTab';

/** Parameters of the window that shows the heroes, troops and items of a draw. */
export class PubShowParam extends ComPublicData {
  override tab: PubTab = PubTab.Senior;
  /** 0: one draw; 1: ten. */
  buyType = 0;
  reward: Drawn[] = [];
  gift: string[] = [];
}

export class PubWishParam extends ComPublicData {
  override tab: PubTab = PubTab.Senior;
  /** Grade whose tab opens: "a", "s", "ss" or "sss". Empty for the first tab. */
  strBoxType = '';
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
