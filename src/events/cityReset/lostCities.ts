import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { CityData } from '../../worldmap/CityData';
import { SysGameConfig } from '../../core/SysGameConfig';

const CITY_WITH_LEGION_TEXT = 108454;
const CITY_WITHOUT_LEGION_TEXT = 108455;

/** Texts for the list of lost cities. Each text names a city and the legion that held it last, if there was one. */
export function lostCities(): string[] {
  return CityData.takeable.map(({ id, name }) => {
    const lastHolder = CityData.inst.getCityInfo(id)?.m_rest.nLastFactionUid ?? 0;
    // The legion of the computer players has the lowest id.
    const wasHeldByLegion = lastHolder > SysGameConfig.NPC_LEGION_UID;
    const legion = wasHeldByLegion ? LegionData.getLegionSimpleInfo(lastHolder)?.strName : '';
    return legion
      ? TemplateReader.getLanguageById2(CITY_WITH_LEGION_TEXT, name, legion)
      : TemplateReader.getLanguageById2(CITY_WITHOUT_LEGION_TEXT, name);
  });
}
