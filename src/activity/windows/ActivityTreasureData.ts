import { ComPublicData } from '../../core/ComPublicData';

/** Parameters of the treasure hunt's windows for tasks and offers, and for the best prizes. */
export class ActivityTreasureData extends ComPublicData {
  activityId = 0;
  /** 1 opens the tasks, 2 the shop. In the window with the best prizes, this is the chapter to show first. */
  type = 0;
}
