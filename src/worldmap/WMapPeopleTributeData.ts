import { ComPublicData } from '../core/ComPublicData';

export class WMapPeopleTributeData extends ComPublicData {
  city = 0;
  /** The last stage of that city. */
  fbid = 0;
  /** Closing it does not advance the tutorial. */
  isNotice = false;
}
