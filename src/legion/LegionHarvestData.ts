import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';

/** Resources that a city has produced since its last levy. Used only in a season, a contest between servers. */
export class LegionHarvestData {
  readonly m_nCityID: number;
  readonly m_nLastHarvestTime: number;

  constructor(info: { cityId: number; lastLevyTime: number }) {
    this.m_nCityID = info.cityId;
    this.m_nLastHarvestTime = info.lastLevyTime;
  }

  private get produced(): { periods: number; most: number; period: number } {
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, this.m_nCityID);
    const period = Number(city?.collectionTime);
    const capacity = Number(city?.collection);
    if (!period) return { periods: 0, most: 0, period: 0 };
    return { periods: Math.floor((CharData.time - this.m_nLastHarvestTime) / period), most: capacity, period };
  }

  getCrossHarvestValue(): number {
    const { periods, most } = this.produced;
    return Math.min(periods, most);
  }

  /** Time when the next harvest is ready; 0 when the city's store is full. */
  getCrossNextHarvestTime(): number {
    const { periods, most, period } = this.produced;
    return periods < most ? this.m_nLastHarvestTime + period * (periods + 1) : 0;
  }
}
