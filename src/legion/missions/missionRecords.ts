import { ComPublicData } from '../../core/ComPublicData';

/** What a mission pays, and how much of it is earned. */
export class LegionMissionSeeRewardParam extends ComPublicData {
  normalReward = '';
  perfectReward = '';
  /** 1 when it is earned. */
  normalState = 0;
  perfectState = 0;
}
