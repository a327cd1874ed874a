import { ComPublicData } from '../core/ComPublicData';

export class LeginJobInfoData extends ComPublicData {
  selectJobTitle = 0;
  fame = 0;
  /** Whether the seat, one of the places that a post has, is vacant. The window then offers to fill it. */
  isChangeJob = false;
  selectJobType = 0;
  selectJobSite = 0;
  /**
   * Kind of seat, from 1 to 4; 0 for the leader's seat. Members must wait between two contests for seats of the same
   * kind.
   */
  selectJobNum = 0;
}
