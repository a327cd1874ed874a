import { ComPublicData } from '../core/ComPublicData';
import type { TASK_TYPE } from './TASK_TYPE';

/** Selects the tab of the task dialog. `tab` counts from 1. */
export class TaskDlgData extends ComPublicData {
  taskType: TASK_TYPE | null = null;
  /** List on the page of daily tasks: 0 for the daily tasks, 1 for the tasks of the war order. */
  tab2: number | string = 0;

  override reset(): void {
    super.reset();
    this.taskType = null;
    this.tab2 = 0;
  }
}
