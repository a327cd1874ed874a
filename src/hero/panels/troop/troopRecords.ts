import { ComPublicData } from '../../../core/ComPublicData';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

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

/** One of the four supports of a troop type, with its next sites. */
export class CampSupSkillSiteData extends ComPublicData {
  /** What its hero has to be: kind, value and what it adds to the match. */
  additionData: string[] = [];
  idx = 0;
  armyData: ArmyClassData | null = null;
  /** How much its hero suits the troop type, in per cent. */
  pipeiNum = 0;
}

export class CampSupResData extends ComPublicData {
  armyData: ArmyClassData | null = null;
  pipeiNum = 0;
}

/** What the rows of a support bring. */
export class CampPreviewPropData extends ComPublicData {
  armyData: ArmyClassData | null = null;
  /** From 1. */
  talentRoot = 1;
  star = 0;
  /** What shares count for at the quality of the troop type. */
  addPerQua = 1;
  pipeiNum = 0;
}

/** A row of a support that is complete. */
export class CampStarUpData extends ComPublicData {
  armyData: ArmyClassData | null = null;
  /** Its last site. */
  supID = 0;
  talentRoot = 1;
  pipeiNum = 0;
}
