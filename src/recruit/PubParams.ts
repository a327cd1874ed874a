import { ComPublicData } from '../core/ComPublicData';
import type { Drawn } from './drawRecord';
import { PubTab } from './PubTab';

/** A draw to show. */
export class PubShowParam extends ComPublicData {
  override tab: PubTab = PubTab.Senior;
  /** 0 one draw, 1 ten. */
  buyType = 0;
  reward: Drawn[] = [];
  gift: string[] = [];
}

export class PubWishParam extends ComPublicData {
  override tab: PubTab = PubTab.Senior;
  /** The box to open; the first one of the pool while empty. */
  strBoxType = '';
  isShowLineup = false;
}

export class PubKakuPreviewData extends ComPublicData {
  override tab: PubTab = PubTab.Senior;
  /** The card of a season that is looked at; 0 for the one that runs. */
  cardBao = 0;
}
