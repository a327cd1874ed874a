import { ComPublicData } from '../../../core/ComPublicData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

/** The hero and the training slot (1 to 4) whose item is shown. */
export class HeroTrainDropItemData extends ComPublicData {
  heroData: HeroDataClass | null = null;
  lackIdx = 1;
}
