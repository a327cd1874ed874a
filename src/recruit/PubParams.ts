import { ComPublicData } from '../core/ComPublicData';
import type { Drawn } from './drawRecord';
import { PubTab } from './PubTab';

/** Parameters of the window that shows a draw. */
export class PubShowParam extends ComPublicData {
  override tab: PubTab = PubTab.Senior;
  /** 0: one draw; 1: ten. */
  buyType = 0;
  reward: Drawn[] = [];
  gift: string[] = [];
}

export class PubWishParam extends ComPublicData {
  override tab: PubTab = PubTab.Senior;
  /** Wish box to open; empty for the first one of the pool. */
  strBoxType = '';
  isShowLineup = false;
}

export class PubKakuPreviewData extends ComPublicData {
  override tab: PubTab = PubTab.Senior;
  /** Card of the season to show; 0 for the current one. */
  cardBao = 0;
}
