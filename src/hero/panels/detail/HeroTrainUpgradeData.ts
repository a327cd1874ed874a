import { ComPublicData } from '../../../core/ComPublicData';

/** A hero or troop type after a higher training rank or star. */
export class HeroTrainUpgradeData extends ComPublicData {
  /** 0 training rank, 1 star. */
  openType = 0;
  /** 0 hero, 1 troop type. */
  datatype = 0;
  id = 0;
  name = '';
  lv = 0;
  potential = 0;
  rank = 0;
  star = 0;
  attributes: Record<string, number> = {};
  /** Skills that it has opened: a fighting one, and one for a hero who is stationed. */
  skillID = 0;
  skillSID = 0;
  /** A skill that it has awakened. */
  skillup = 0;
}
