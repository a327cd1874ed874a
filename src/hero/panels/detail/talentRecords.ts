import { ComPublicData } from '../../../core/ComPublicData';

/** A level of a hero's talent skill that he has just reached. */
export class HeroTalentSkillShowData extends ComPublicData {
  ID = 0;
  skillIDs: number[] = [];
  /** Position of the level, from 0. */
  skillLv = 0;
  /** What was in effect before; empty at the first level. */
  preskillIDs: number[] = [];
}

/** The hero whose talents are explained. */
export class HeroTalentSkillPreShowData extends ComPublicData {
  heroID = 0;
}
