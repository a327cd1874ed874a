import { TaskKills } from './TaskKills';

export class TaskCityWar extends TaskKills {
  constructor() {
    super('TaskMission_CityWar', 1);
  }
}
