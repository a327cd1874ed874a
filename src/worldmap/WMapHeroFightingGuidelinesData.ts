/*
 * Hands `WMapHeroFightingGuidelines` the `CITY` row id whose hero will speak.
 */
import { ComPublicData } from '../core/ComPublicData';

export class WMapHeroFightingGuidelinesData extends ComPublicData {
  city = 0;
}
