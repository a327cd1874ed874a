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

  /**
   * The city produces one harvest in each `period` of seconds, until its store holds `capacity` of them. `harvests` have
   * been produced since the last levy; the store may have been too small for them.
   */
  private get production(): { harvests: number; capacity: number; period: number } {
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, this.m_nCityID);
    const period = Number(city?.collectionTime);
    const capacity = Number(city?.collection);
    if (!period) return { harvests: 0, capacity: 0, period: 0 };
    return { harvests: Math.floor((CharData.time - this.m_nLastHarvestTime) / period), capacity, period };
  }

  /** Number of harvests in the city's store. */
  getCrossHarvestValue(): number {
    const { harvests, capacity } = this.production;
    return Math.min(harvests, capacity);
  }

  /** Time when the next harvest is ready; 0 when the city's store is full. */
  getCrossNextHarvestTime(): number {
    const { harvests, capacity, period } = this.production;
    return harvests < capacity ? this.m_nLastHarvestTime + period * (harvests + 1) : 0;
  }
}
