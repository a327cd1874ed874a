import { ComPublicData } from '../core/ComPublicData';

export class LegionSkillLevelupData extends ComPublicData {
  /** Id of the skill that the window shows. */
  skillID = 0;
}
