import { ComPublicData } from '../core/ComPublicData';

export class WMapCityHeroUIData extends ComPublicData {
  /** Id of the city; 0 for the city to clear next. */
  CityID = 0;
}
