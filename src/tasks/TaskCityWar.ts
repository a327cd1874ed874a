/*
 * Sets up `TaskKills` with the city-war view and city-war kills.
 */
import { KillKind } from './KillKind';
import { TaskKills } from './TaskKills';

export class TaskCityWar extends TaskKills {
  constructor() {
    super('Task/TaskMission_CityWar', KillKind.CITY_WAR);
  }
}
