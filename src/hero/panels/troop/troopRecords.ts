import { ComPublicData } from '../../../core/ComPublicData';
import type { ArmyClassData } from '../../ArmyClassData';
import type { HeroDataClass } from '../../HeroDataClass';

/** A hero who looks for troops; one troop type may be pointed at. */
export class HeroGetArmyData extends ComPublicData {
  heroData: Pick<HeroDataClass, 'id'> | null = null;
  armyID = 0;
}

/** A hero with the troops that he has just taken over. */
export class CampBindSucessData extends ComPublicData {
  armyData: ArmyClassData | null = null;
  heroData: HeroDataClass | null = null;
}

export class CampRefreshSkillShowData extends ComPublicData {
  /** The troop type. */
  ID = 0;
}
