import { ComPublicData } from '../core/ComPublicData';

export class WMapCityHeroUIData extends ComPublicData {
  /** Id of the city; 0 for the next city of the campaign. */
  CityID = 0;
}
