import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { showCity } from '../../worldmap/goToCity';

/** Shows a city that an army of computer players attacks: a random city before the battles, then the weakest city. */
export function goToAttackedCity(): void {
  const { CityData, CityWarLogic } = ManageBasis.classes;
  const areBattlesRunning = CityData.inst.isNpcAtkStart();
  if (areBattlesRunning) {
    // The server chooses the city.
    GameEventManager.once(GameEventType.CITY_WAR_GET_MIN_NUM, null, eventCityWarGetMinNum);
    CityWarLogic.sendCityWarGetMinNumReq();
    return;
  }
  const onlyCleared = true;
  const attackedCities = CityData.getNpcAtkCityList(onlyCleared);
  showIfAttacked(attackedCities[Math.floor(Math.random() * attackedCities.length)] ?? 0);
}

function eventCityWarGetMinNum(weakestCity: number): void {
  showIfAttacked(weakestCity);
}

/** Shows a city on the world map. `city` is 0 if no city is attacked. */
function showIfAttacked(city: number): void {
  if (city > 0) showCity(city);
}
