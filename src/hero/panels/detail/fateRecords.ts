import { ComPublicData } from '../../../core/ComPublicData';

/** A bond, and the hero whose bonds are shown. */
export class HeroFatePopupData extends ComPublicData {
  fateID = 0;
  heroId = 0;
}

/** A bond before and after it was activated or raised. */
export class HeroFateUpgradeData extends ComPublicData {
  id: number | string = 0;
  lv = 0;
  name = '';
  /** Level of the bond before the upgrade. The window shows the level as stars. */
  star = 0;
  maxLv = 0;
  /** Attributes and skill before the upgrade. After an activation, those of the first level. */
  lastProp = '';
  lastskillId = 0;
  newProp = '';
  newskillId = 0;
  /** 0 for an activation, 1 for a higher level. */
  openType = 0;
}
