import { ComPublicData } from '../../../core/ComPublicData';

/** Describes a hero or troop type that has reached a higher training rank or star. */
export class HeroTrainUpgradeData extends ComPublicData {
  /** 0 for a training rank, 1 for a star. */
  openType = 0;
  /** 0 for a hero, 1 for a troop type. */
  datatype = 0;
  id = 0;
  name = '';
  lv = 0;
  potential = 0;
  rank = 0;
  star = 0;
  attributes: Record<string, number> = {};
  /**
   * Ids of newly unlocked skills: a combat skill (`skillID`), and a skill that works while the hero is stationed
   * (`skillSID`); 0 for none.
   */
  skillID = 0;
  skillSID = 0;
  /** Id of a skill that has awakened; 0 for none. */
  skillup = 0;
}
