/*
 * Sets up `TaskKills` with the battlefield view and field-map kills.
 */
import { KillKind } from './KillKind';
import { TaskKills } from './TaskKills';

export class TaskBattlefield extends TaskKills {
  constructor() {
    super('Task/TaskMission_Battlefield', KillKind.FIELD_MAP);
  }
}
