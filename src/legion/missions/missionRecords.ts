import { ComPublicData } from '../../core/ComPublicData';

/** The normal and the perfect reward of a mission, and whether each has been earned. */
export class LegionMissionSeeRewardParam extends ComPublicData {
  normalReward = '';
  perfectReward = '';
  /** 1 when the normal reward has been earned. `perfectState` is 1 when the perfect reward has been earned. */
  normalState = 0;
  perfectState = 0;
}
