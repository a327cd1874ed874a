import { ComPublicData } from '../../../core/ComPublicData';

/** A bond, seen from one of its heroes. */
export class HeroFatePopupData extends ComPublicData {
  fateID = 0;
  heroId = 0;
}

/** A bond before and after its last step. */
export class HeroFateUpgradeData extends ComPublicData {
  id: number | string = 0;
  lv = 0;
  name = '';
  /** The level before. */
  star = 0;
  maxLv = 0;
  /** Attributes and skill before; after an activation those that came with it. */
  lastProp = '';
  lastskillId = 0;
  newProp = '';
  newskillId = 0;
  /** 0 activated, 1 raised. */
  openType = 0;
}
