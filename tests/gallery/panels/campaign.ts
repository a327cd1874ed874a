import { stageId } from '../../../src/worldmap/rules';
import { WorldMapData } from '../../../src/worldmap/WorldMapData';
import type { PanelSamples } from '../panels';
import { campaign, heroes } from './heroes';

/** In the middle of the campaign, with those fields for the window. */
const during =
  (fields: Record<string, unknown> = {}) =>
  () => {
    heroes();
    campaign();
    return fields;
  };

export const panels: PanelSamples = {
  BATTLE_HERO_SHOW: during({ heroID: 1016 }),
  MAP_CITYHEROUI: () => {
    const record = during({ CityID: 4 })();
    [3, 2].forEach((stars, place) => WorldMapData.setMapCityInstStar(stageId(4, place + 1), stars));
    return record;
  },
  MAP_CITY_BONUS: during(),
  MAP_CITY_REWARDS: during({ tab: 4 }),
  MAP_CITY_STEP_REWARDS: during(),
  MAP_HEROFIGHTING: during({ cityId: 5 }),
  MAP_CITYSWEEPING: during({ fbid: 90400101 }),
  MAP_HEROFRAGMENT_DROP: during({ heroID: 1001 }),
  MAP_PEOPLERTRIBUTE: during({ city: 1, fbid: 1 }),
};
