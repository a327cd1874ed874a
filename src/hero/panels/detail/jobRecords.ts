import { ComPublicData } from '../../../core/ComPublicData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

/** The second job of a hero, at the level that is shown. */
export class HeroJobDetailData extends ComPublicData {
  LV = 1;
  heroData: HeroDataClass | null = null;
}

/** The last step of a job's level. */
export class HeroJobStarUpData extends ComPublicData {
  siteID = 0;
  heroData: HeroDataClass | null = null;
  /** 1 when a further level follows, 2 at the last. */
  isLast = 1;
  LV = 1;
}
