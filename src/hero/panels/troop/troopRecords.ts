import { ComPublicData } from '../../../core/ComPublicData';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

/** The hero who looks for troops, and the troop type to highlight; 0 for none. */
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
  /** Id of the troop type. */
  ID = 0;
}

/** A troop type has four supports (upgrades). This is one of them, with its next sites (upgrade steps). */
export class CampSupSkillSiteData extends ComPublicData {
  /** Condition that the hero should meet: kind, value, and the percentage by which it raises `pipeiNum`. */
  additionData: string[] = [];
  idx = 0;
  armyData: ArmyClassData | null = null;
  /** How well the hero suits the troop type, in percent. */
  pipeiNum = 0;
}

export class CampSupResData extends ComPublicData {
  armyData: ArmyClassData | null = null;
  pipeiNum = 0;
}

/** A support of a troop type, whose bonuses are listed row by row. */
export class CampPreviewPropData extends ComPublicData {
  armyData: ArmyClassData | null = null;
  /** Number of the support, counted from 1. */
  talentRoot = 1;
  star = 0;
  /** Factor for percentage bonuses, which depends on the quality of the troop type. */
  addPerQua = 1;
  pipeiNum = 0;
}

/** A row of support sites that has just been completed. */
export class CampStarUpData extends ComPublicData {
  armyData: ArmyClassData | null = null;
  /** Id of the row's last site. */
  supID = 0;
  talentRoot = 1;
  pipeiNum = 0;
}
