/*
 * Panel data that carries a city's id, 0 until one is set.
 */
import { ComPublicData } from '../core/ComPublicData';

export class WMapCiewCityData extends ComPublicData {
  cityId = 0;
}
