import { ComPublicData } from '../../core/ComPublicData';

/** Milliseconds until the loading sign shows, and until the cover goes by itself. */
export class CommonWaitParam extends ComPublicData {
  delayShowTime = 0;
  maxShowTime = 0;
}
