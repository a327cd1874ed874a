import { ComPublicData } from '../core/ComPublicData';
import type { Callback } from '../engine/Callback';

/** An offer that can be taken several times at once. */
export class HolidayChangeWndData extends ComPublicData {
  activityId = 0;
  tempId = 0;
  /** What one brings, and what it costs. */
  shopStr = '';
  costStr = '';
  /** How many are left; 0 for no limit. */
  maxNum = 0;
  /** 1: the count goes to `onCallbackOK` in `useNum`, and nothing is asked of the server. */
  type = 0;
  useNum = 0;
  onCallbackOK: Callback | null = null;
}
