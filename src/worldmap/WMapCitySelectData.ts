import { ComPublicData } from '../core/ComPublicData';
import type { WMap_City } from './WMap_City';

/** The city whose ring of actions opens, and its picture on the map. */
export class WMapCitySelectData extends ComPublicData {
  /** The button that blinks when the next ring opens. */
  static WMapComFlash = '';

  cityID = 0;
  cityObj: WMap_City | null = null;
}
