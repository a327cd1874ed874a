// Pages that activities add to the task window.
import { TASK_TYPE } from '../tasks/TASK_TYPE';
import { taskPages } from '../tasks/taskTabs';
import { TaskWarOrder } from './warOrder/TaskWarOrder';

taskPages.set(TASK_TYPE.WARORDER, { make: () => new TaskWarOrder(), packages: ['WarOrder', 'Activity'] });
