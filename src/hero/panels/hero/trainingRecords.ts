import { ComPublicData } from '../../../core/ComPublicData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

/** A slot that a hero has still to train. */
export class HeroTrainDropItemData extends ComPublicData {
  heroData: HeroDataClass | null = null;
  lackIdx = 1;
}
