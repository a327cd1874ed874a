import * as skillCasting from './skillCasting';
import * as skillConditions from './skillConditions';
import * as skillHits from './skillHits';
import * as skillSchedule from './skillSchedule';

/** Decides whether a skill can be cast, and runs a cast from its start to its last hit. */
export const BattleSkillLogic = { ...skillConditions, ...skillCasting, ...skillSchedule, ...skillHits };
