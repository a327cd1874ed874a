import { ComPublicData } from '../../core/ComPublicData';

/** What the windows beside the treasure ground open with. */
export class ActivityTreasureData extends ComPublicData {
  activityId = 0;
  /** 1 tasks, 2 the shop; for the preview the chapter that stands first. */
  type = 0;
}
