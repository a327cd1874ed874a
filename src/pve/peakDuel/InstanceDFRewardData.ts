import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';

/** A mode's daily reward, whose amounts are multiplied by `rate`. */
export class InstanceDFRewardData extends ComPublicData {
  starTotalNum = 0;
  rate = 1;
  /** Price in gold for the next change of `rate`; 0 if it is free. */
  refreshCost = 0;
  /** The player can still raise the reward today by further fights. */
  isStill = false;
  maxPer = 1;
  /** Rewards as "type:id:count,…". */
  ItemData = '';
  isHadGift = false;
  RefreshHandler: Callback | null = null;
  GetRewardHandler: Callback | null = null;
  /** Id of the question before a paid change of the rate, for "Do not ask again". */
  messageID = 0;
}
