import { ComPublicData } from '../../core/ComPublicData';
import type { ArmyClassData } from '../troops/ArmyClassData';

/** A hero, or a troop type while there is no hero. */
export class CommonHeroShowParam extends ComPublicData {
  heroID: number | string = 0;
  armyID: number | string = 0;
  /** The star to show; 0 for the one of his row. */
  heroStar = 0;
  /** Shows him as new, whatever the last push said. */
  isNew = false;
  /** Stands for the player's own record while there is none. */
  armyData: Partial<ArmyClassData> | object | null = null;
}
