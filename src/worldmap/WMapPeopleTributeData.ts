import { ComPublicData } from '../core/ComPublicData';

export class WMapPeopleTributeData extends ComPublicData {
  city = 0;
  /** Id of the stage that the player has just won, the last one of its city. */
  fbid = 0;
  /** If true, closing the window does not advance the tutorial. */
  isNotice = false;
}
