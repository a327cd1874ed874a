import { ComPublicData } from '../core/ComPublicData';

export class LeginJobInfoData extends ComPublicData {
  selectJobTitle = 0;
  fame = 0;
  /** Whether the seat, one of the places that a post has, is vacant. The window then offers to fill it. */
  isChangeJob = false;
  selectJobType = 0;
  selectJobSite = 0;
  /**
   * Kind of seat: 0 leader, 1 deputy by contribution, 2 deputy by power, 3 captain by contribution, 4 captain by power.
   * Members must wait between two contests for seats of the same kind.
   */
  selectJobNum = 0;
}
