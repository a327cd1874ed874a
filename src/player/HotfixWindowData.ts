import { ComPublicData } from '../core/ComPublicData';

export class HotfixWindowData extends ComPublicData {
  /** 1 loads the whole archive of tables, any other number the versions in `PlayerHeadLogic.hotfixArr`. */
  type = 0;
}
