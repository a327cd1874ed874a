import { CityData } from '../../worldmap/CityData';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { needsDeclaration } from '../NpcCounterattackLogic';

// Cities where the player can help before or between the rounds of the counterattack.

/**
 * Before the first round: a city that computer players still hold, because the counterattack begins only when the
 * legions have conquered enough cities. Cities that need a declaration of war don't count. 0 if there is none.
 */
export function cityToConquer(): number {
  const unconquered = [...CityData.inst.m_mapCity.values()].find(
    (city) => city.isNpcCity() && !needsDeclaration(city.m_temCity?.cityType),
  );
  if (!unconquered) return 0;
  // A player who has not come so far in the campaign is led to the last city that he has cleared there.
  const isReached = WorldMapData.getCityIsClearance(unconquered.m_nCityID);
  return isReached ? unconquered.m_nCityID : WorldMapData.getMaxCityClearanceId();
}

/** Between two rounds: one of the cities to which enemy armies are marching; 0 if there is none. */
export function nextTarget(): number {
  const targets = CityData.getNpcAtkCityList(true);
  return targets[Math.floor(Math.random() * (targets.length - 1))] ?? 0;
}
