import { ComPublicData } from '../core/ComPublicData';
import type { TASK_TYPE } from './TASK_TYPE';

/** Where the task dialog opens. `tab` counts its tabs from 1. */
export class TaskDlgData extends ComPublicData {
  taskType: TASK_TYPE | null = null;
  /** The second list of a page. */
  tab2: number | string = 0;

  override reset(): void {
    super.reset();
    this.taskType = null;
    this.tab2 = 0;
  }
}
