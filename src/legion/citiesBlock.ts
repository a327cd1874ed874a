import { ComFunConfig } from '../core/ComFunConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { CityData } from '../worldmap/CityData';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';

// The cities of the legion in its overview.

const CITIES_AND_RANK_TEXT = 601689;
const NO_MAIN_CITY_TEXT = 601553;

/** For each grade of cities: its text, its text field, and the column with the number that the legion may hold. */
const CITY_GRADES = [
  { grade: 1, text: 601264, field: 'text_city1', quota: 'city1num' },
  { grade: 2, text: 601265, field: 'text_city2', quota: 'city2num' },
  { grade: 3, text: 601266, field: 'text_city3', quota: 'city3num' },
  { grade: 4, text: 601266, field: 'text_city4', quota: 'city4num' },
] as const;

/** Shows how many cities and dominion points the legion has and may have, and its main city. */
export function showCities(view: UiOf<'Legion/LegionInterior'>): void {
  const { inst } = LegionData;
  const mainCity = TemplateReader.getTemplateById(TemplateReader.CITY, inst.m_nMainCityID);
  view.getChild('text_rank_infor').text = rankByCities();
  for (const { grade, text, field, quota } of CITY_GRADES) {
    const heldCities = CityData.getHaveCityValue(grade);
    view.getChild(field).text = TemplateReader.getLanguageById2(text, heldCities, inst.levelRow?.[quota]);
  }
  view.getChild('text_rule_num').text = ComFunConfig.frameColorCurrAndMax(
    CityData.getDominateNum(),
    CityData.getMaxDominateNum(),
  );

  view.setPage('main', !!mainCity);
  view.getChild('btn_find').visible = !!mainCity;
  view.getChild('text_main_city').text = mainCity?.name ?? TemplateReader.getLanguageById(NO_MAIN_CITY_TEXT);
}

/** Number of the legion's cities, and its rank by that number. */
function rankByCities(): string {
  const holders = LegionLogic.getLegionCityInfo();
  const index = holders.findIndex(({ legionID }) => legionID === LegionData.inst.legionID);
  if (index < 0) return TemplateReader.getLanguageById2(CITIES_AND_RANK_TEXT, 0, '--');
  return TemplateReader.getLanguageById2(CITIES_AND_RANK_TEXT, holders[index].value, index + 1);
}
