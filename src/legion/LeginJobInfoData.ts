import { ComPublicData } from '../core/ComPublicData';

export class LeginJobInfoData extends ComPublicData {
  selectJobTitle = 0;
  fame = 0;
  /** Whether the seat, one of the places that a post has, is vacant. The window then offers to fill it. */
  isChangeJob = false;
  selectJobType = 0;
  selectJobSite = 0;
  /**
   * Kind of seat: 0 leader; 1 and 2 deputies, 3 and 4 captains, each by contribution and by power. Members must wait
   * between two contests for seats of the same kind.
   */
  selectJobNum = 0;
}
