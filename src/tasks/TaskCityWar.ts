import { TaskKills } from './TaskKills';

export class TaskCityWar extends TaskKills {
  constructor() {
    super('Task/TaskMission_CityWar', 1);
  }
}
