import { ComPublicData } from '../core/ComPublicData';

export class LeginJobInfoData extends ComPublicData {
  selectJobTitle = 0;
  fame = 0;
  /** For a seat that nobody holds. */
  isChangeJob = false;
  selectJobType = 0;
  selectJobSite = 0;
  /** Kind of seat 1 to 4, of which each can be contested after its own pause. */
  selectJobNum = 0;
}
