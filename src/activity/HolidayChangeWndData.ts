import { ComPublicData } from '../core/ComPublicData';
import type { Callback } from '../engine/Callback';

/** Parameters of `HolidayChangeWnd`: an offer that can be taken several times at once. */
export class HolidayChangeWndData extends ComPublicData {
  activityId = 0;
  tempId = 0;
  /** Reward and cost for taking the offer once. */
  shopStr = '';
  costStr = '';
  /** How many times the offer can still be taken; 0 for no limit. */
  maxNum = 0;
  /** 1: the window passes the count to `onCallbackOK` in `useNum` and sends no request. */
  type = 0;
  useNum = 0;
  onCallbackOK: Callback | null = null;
}
