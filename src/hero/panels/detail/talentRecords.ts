import { ComPublicData } from '../../../core/ComPublicData';

/** The talent skill of a hero that has just reached a new level. */
export class HeroTalentSkillShowData extends ComPublicData {
  ID = 0;
  skillIDs: number[] = [];
  /** The reached level, counted from 0. */
  skillLv = 0;
  /** Skill ids of the previous level; empty at the first level. */
  preskillIDs: number[] = [];
}

/** Names the hero whose talent skill is shown at all of its levels. */
export class HeroTalentSkillPreShowData extends ComPublicData {
  heroID = 0;
}
