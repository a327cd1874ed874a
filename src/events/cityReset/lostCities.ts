import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { CityData } from '../../worldmap/CityData';

const HELD_TEXT = 108454;
const FREE_TEXT = 108455;

/** Texts for the list of lost cities. Each text names a city and the legion that held it last. */
export function lostCities(): string[] {
  return CityData.takeable.map(({ id, name }) => {
    const holder = CityData.inst.getCityInfo(id)?.m_rest.nLastFactionUid ?? 0;
    const legion = holder > 1 ? LegionData.getLegionSimpleInfo(holder)?.strName : '';
    return legion
      ? TemplateReader.getLanguageById2(HELD_TEXT, name, legion)
      : TemplateReader.getLanguageById2(FREE_TEXT, name);
  });
}
