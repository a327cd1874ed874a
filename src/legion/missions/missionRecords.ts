import { ComPublicData } from '../../core/ComPublicData';

/** The two sets of rewards of a mission, and which of them have been earned. */
export class LegionMissionSeeRewardParam extends ComPublicData {
  normalReward = '';
  perfectReward = '';
  /** 1 when the normal reward has been earned. `perfectState` is 1 when the perfect reward has been earned. */
  normalState = 0;
  perfectState = 0;
}
