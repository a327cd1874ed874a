import { ComPublicData } from '../core/ComPublicData';
import type { WMap_City } from './WMap_City';

/** City whose menu opens, with its node on the map. */
export class WMapCitySelectData extends ComPublicData {
  /** Name of the button that blinks when the menu of a city opens the next time. */
  static WMapComFlash = '';

  cityID = 0;
  cityObj: WMap_City | null = null;
}
