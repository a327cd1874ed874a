import { ComPublicData } from '../../../core/ComPublicData';

/** The level of the talent skill that a hero has just reached. */
export class HeroTalentSkillShowData extends ComPublicData {
  ID = 0;
  skillIDs: number[] = [];
  /** The reached level, counted from 0. */
  skillLv = 0;
  /** Skill ids of the previous level; empty at the first level. */
  preskillIDs: number[] = [];
}

/** The hero whose talents are explained. */
export class HeroTalentSkillPreShowData extends ComPublicData {
  heroID = 0;
}
