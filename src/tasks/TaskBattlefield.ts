import { KillKind } from './killTasks';
import { TaskKills } from './TaskKills';

export class TaskBattlefield extends TaskKills {
  constructor() {
    super('Task/TaskMission_Battlefield', KillKind.FIELD_MAP);
  }
}
