import { TaskKills } from './TaskKills';

export class TaskBattlefield extends TaskKills {
  constructor() {
    super('TaskMission_Battlefield', 2);
  }
}
