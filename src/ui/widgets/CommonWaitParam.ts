import { ComPublicData } from '../../core/ComPublicData';

/**
 * `delayShowTime`: milliseconds until the loading sign appears. `maxShowTime`: milliseconds until the panel closes by
 * itself.
 */
export class CommonWaitParam extends ComPublicData {
  delayShowTime = 0;
  maxShowTime = 0;
}
