// Pages that this feature adds to the task window.
import { TASK_TYPE } from '../tasks/TASK_TYPE';
import { taskPages } from '../tasks/taskTabs';
import { LegionMissionPerson } from './missions/LegionMissionPerson';

taskPages.set(TASK_TYPE.LEGION_MISSION_PERSON, { make: () => new LegionMissionPerson() });
