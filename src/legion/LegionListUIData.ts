import { ComPublicData } from '../core/ComPublicData';

export class LegionListUIData extends ComPublicData {
  /** The legion to show and to mark. */
  LegionID = 0;
  isOnlySee = false;
  /** The button that joins by itself glows. */
  autoJoinAni = false;
}
