import { ComPublicData } from '../core/ComPublicData';

export class WMapCityHeroUIData extends ComPublicData {
  /** 0: the city to clear next. */
  CityID = 0;
}
