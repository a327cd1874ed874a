import { ComPublicData } from '../core/ComPublicData';

export class LeginJobInfoData extends ComPublicData {
  selectJobTitle = 0;
  fame = 0;
  /** Whether the seat is vacant. The window then offers to fill it. */
  isChangeJob = false;
  selectJobType = 0;
  selectJobSite = 0;
  /** Kind of seat, 1 to 4. Each kind has its own waiting time between two contests. */
  selectJobNum = 0;
}
