import { ComPublicData } from '../../core/ComPublicData';
import type { ArmyClassData } from '../troops/ArmyClassData';

/** Parameters of the card. A troop type is shown if there is no hero. */
export class CommonHeroShowParam extends ComPublicData {
  heroID: number | string = 0;
  armyID: number | string = 0;
  /** Star to show; 0 for the star in the hero's table row. */
  heroStar = 0;
  /** Shows the hero as new, even if `HeroLogic.getHeroMap` has him as a duplicate. */
  isNew = false;
  /** Troops to show if the player has no record of this troop type. */
  armyData: Partial<ArmyClassData> | object | null = null;
}
