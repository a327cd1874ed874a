import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';

/** A reward of the day whose rate can be raised; several modes have one. */
export class InstanceDFRewardData extends ComPublicData {
  starTotalNum = 0;
  rate = 1;
  /** Gold for another rate, 0 when it is free. */
  refreshCost = 0;
  /** Something is left that would bring more. */
  isStill = false;
  maxPer = 1;
  /** "type:id:count,…" */
  ItemData = '';
  isHadGift = false;
  RefreshHandler: Callback | null = null;
  GetRewardHandler: Callback | null = null;
  /** Of the question before a paid rate. */
  messageID = 0;
}
