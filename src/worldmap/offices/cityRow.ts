import { num } from '../../core/num';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { CityData } from '../CityData';

type CityItem = UiOf<'WolrdMap/row_office_city'>;

/**
 * Draws a city in a list of cities that have offices. Icons show that it pays its officers more, that players hold all
 * its offices, and that the player himself holds one.
 */
export function drawCity(cityId: number, item: CityItem): void {
  const row = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  const city = CityData.inst.CitySimpleInfos[cityId - 1];
  item.name = `city_${cityId}`;
  if (!city) {
    clearRow(item);
    return;
  }
  const paysMore = !!city.grace;
  item.setPage('c_specialty', paysMore);
  // `fake` is 1 while no player holds the office.
  const hasFreeOffice = city.units.some(({ fake }) => fake === 1);
  item.setPage('c_state', !hasFreeOffice);
  const hasOwnOffice = city.units.some(({ playerUid }) => num(playerUid) === CharData.playerUid);
  item.setPage('c_officer', hasOwnOffice);
  item.getChild('title').text = String(cityId);
  item.getChild('text_name').text = row?.name ?? '';
  item.getChild('icon').url = ResConfig.getCityIconByID(cityId);
}

/** Empties the row of a city whose offices the server has not sent yet. */
function clearRow(item: CityItem): void {
  item.setPage('c_specialty', true);
  item.setPage('c_state', true);
  item.setPage('c_officer', false);
  for (const name of ['title', 'text_name'] as const) item.getChild(name).text = '';
  item.getChild('icon').url = '';
}
