import { ComPublicData } from '../../../core/ComPublicData';
import type { HeroDataClass, HeroUnionTrack } from '../../heroes/HeroDataClass';

export class HeroUnionPropData extends ComPublicData {
  heroData: HeroDataClass | null = null;
}

/** The union line whose skills are listed. */
export class HeroUnionSkillData extends ComPublicData {
  heroUnion: HeroUnionTrack = { type: 1, lv: 0, num: 1 };
}

/** A union line that has reached a new level. */
export class HeroUnion_StarData extends ComPublicData {
  type = 1;
  lv = 1;
  num = 1;
}
