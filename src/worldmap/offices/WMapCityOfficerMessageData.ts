import { ComPublicData } from '../../core/ComPublicData';

/** An office: id of the city, and index among the offices of this city. */
export class WMapCityOfficerMessageData extends ComPublicData {
  cityId = 0;
  index = 0;
}
