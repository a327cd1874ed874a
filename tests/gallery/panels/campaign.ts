/*
 * Supplies samples for the city and hero windows of the campaign map. duringCampaign returns a
 * function that first prepares heroes and campaign progress in shared state and then hands back
 * the window's fields, so nothing is set up until a panel is opened.
 */
import { stageId } from '../../../src/worldmap/rules';
import { WorldMapData } from '../../../src/worldmap/WorldMapData';
import type { PanelSamples } from '../panels';
import { campaign, heroes } from './heroes';

/** A sample in the middle of the campaign, with these fields for the window. */
const duringCampaign =
  (fields: Record<string, unknown> = {}) =>
  () => {
    heroes();
    campaign();
    return fields;
  };

export const panels: PanelSamples = {
  BATTLE_HERO_SHOW: duringCampaign({ heroID: 1016 }),
  MAP_CITYHEROUI: () => {
    // The extra call runs the setup at once. The stars must be written after it, on top of the
    // prepared progress: stage 1 of city 4 gets 3 stars and stage 2 gets 2.
    const record = duringCampaign({ CityID: 4 })();
    [3, 2].forEach((stars, place) => WorldMapData.setMapCityInstStar(stageId(4, place + 1), stars));
    return record;
  },
  MAP_CITY_BONUS: duringCampaign(),
  MAP_CITY_REWARDS: duringCampaign({ tab: 4 }),
  MAP_CITY_STEP_REWARDS: duringCampaign(),
  MAP_HEROFIGHTINGGUIDELINES: duringCampaign({ city: 4 }),
  MAP_HEROFIGHTING: duringCampaign({ cityId: 5 }),
  MAP_CITYSWEEPING: duringCampaign({ fbid: 90400101 }),
  MAP_HEROFRAGMENT_DROP: duringCampaign({ heroID: 1001 }),
  MAP_PEOPLERTRIBUTE: duringCampaign({ city: 1, fbid: 1 }),
};
