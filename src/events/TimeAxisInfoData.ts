/*
 * Points to one bar of an event: `index` is its position in `data.aryItem`.
 */
import { ComPublicData } from '../core/ComPublicData';
import type { TimeAxisItem } from './TimeAxisItem';

export class TimeAxisInfoData extends ComPublicData {
  data: TimeAxisItem | null = null;
  index = 0;
}
