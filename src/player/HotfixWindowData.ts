import { ComPublicData } from '../core/ComPublicData';

export const ALL_TABLES = 1;

export class HotfixWindowData extends ComPublicData {
  /** `ALL_TABLES` loads the whole archive of tables, any other number the versions in `TableUpdates.hotfixArr`. */
  type = 0;
}
