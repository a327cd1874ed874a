import { ComPublicData } from '../../core/ComPublicData';

/** An office: id of the city, and index among its posts. */
export class WMapCityOfficerMessageData extends ComPublicData {
  cityId = 0;
  index = 0;
}
