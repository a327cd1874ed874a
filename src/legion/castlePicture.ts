import { ResConfig } from '../core/ResConfig';
import type { CityCellData } from '../worldmap/CityCellData';
import { LegionData } from './LegionData';

/**
 * The castle of a city, with roofs in the colour of its owner's flag. `flag` ("background:sign:colour") is that of the
 * legion, or in a contest between servers that of the server.
 */
export function castlePicture(
  city: CityCellData,
  flag = LegionData.getLegionSimpleInfo(city.m_nLegionID)?.strFlagInfo,
): string {
  const [background] = flag?.split(':') ?? [];
  // There are castles only for flags that a legion can choose. Computer players may have others.
  if (!background || !LegionData.getFlagID().includes(background))
    return ResConfig.getCityIconByID(city.m_nCityID, city.look);
  return ResConfig.getLegionMapCityIcon(city.m_temCity?.cityType ?? 1, background);
}
