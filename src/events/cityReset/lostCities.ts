import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { CityData } from '../../worldmap/CityData';

const HELD = 108454;
const FREE = 108455;

/** A line for each city, with the legion that has held it. */
export function lostCities(): string[] {
  return CityData.takeable.map(({ id, name }) => {
    const holder = CityData.inst.getCityInfo(id)?.m_rest.nLastFactionUid ?? 0;
    const legion = holder > 1 ? LegionData.getLegionSimpleInfo(holder)?.strName : '';
    return legion ? TemplateReader.getLanguageById2(HELD, name, legion) : TemplateReader.getLanguageById2(FREE, name);
  });
}
