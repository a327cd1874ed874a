import { ComPublicData } from '../../core/ComPublicData';
import type { RowOf, TemplateReader } from '../../core/TemplateReader';

/**
 * A challenge for a city office (a player's official post in a city): the city, the office, and the numbers of the
 * player's teams in the order in which they fight.
 */
export class WMapCityOfficerBattleData extends ComPublicData {
  CityTm: RowOf<typeof TemplateReader.CITY> | null = null;
  OfficerTm: RowOf<typeof TemplateReader.CITYOFFICER> | null = null;
  CityIndex = 0;
  aryGropu: number[] = [];
}
