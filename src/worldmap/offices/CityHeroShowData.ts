/*
 * Names the hero for `CityHeroShow`; 0 repeats the last one.
 */
import { ComPublicData } from '../../core/ComPublicData';

export class CityHeroShowData extends ComPublicData {
  heroID: number | string = 0;
}
