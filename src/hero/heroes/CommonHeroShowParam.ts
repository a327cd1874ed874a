import { ComPublicData } from '../../core/ComPublicData';
import type { ArmyClassData } from '../troops/ArmyClassData';

/**
 * Parameters of the window that shows a newly won hero or troop type. If `heroID` is 0, the window shows the troop type
 * `armyID`.
 */
export class CommonHeroShowParam extends ComPublicData {
  heroID: number | string = 0;
  armyID: number | string = 0;
  /** Star to show; 0 for the star in the hero's table row. */
  heroStar = 0;
  /** Shows the hero as new, even if `HeroLogic.getHeroMap` has him as a duplicate. */
  isNew = false;
  /** Data of the troop type to show if the player does not own it. */
  armyData: Partial<ArmyClassData> | object | null = null;
}
