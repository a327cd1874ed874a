import { ComPublicData } from '../../../core/ComPublicData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

/** The second job of a hero, and the level that is shown. */
export class HeroJobDetailData extends ComPublicData {
  LV = 1;
  heroData: HeroDataClass | null = null;
}

/** Describes a completed level of a second job. `siteID` is its last step. */
export class HeroJobStarUpData extends ComPublicData {
  siteID = 0;
  heroData: HeroDataClass | null = null;
  /** 1 if a further level follows, 2 after the last one. */
  isLast = 1;
  LV = 1;
}
