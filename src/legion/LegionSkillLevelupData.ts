import { ComPublicData } from '../core/ComPublicData';

export class LegionSkillLevelupData extends ComPublicData {
  skillID = 0;
}
