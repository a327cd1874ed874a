import { ComPublicData } from '../../core/ComPublicData';

/** An office: the city and the place among its posts. */
export class WMapCityOfficerMessageData extends ComPublicData {
  cityId = 0;
  index = 0;
}
