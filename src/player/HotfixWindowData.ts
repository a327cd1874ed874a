import { ComPublicData } from '../core/ComPublicData';

export class HotfixWindowData extends ComPublicData {
  /** 1 loads the whole archive of tables anew, anything else the versions that wait. */
  type = 0;
}
