import { ComPublicData } from '../core/ComPublicData';

export class WMapPeopleTributeData extends ComPublicData {
  city = 0;
  /** Id of the last stage of the city that the player has cleared. */
  fbid = 0;
  /** If true, closing the window does not advance the tutorial. */
  isNotice = false;
}
