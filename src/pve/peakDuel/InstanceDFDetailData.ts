import { ComPublicData } from '../../core/ComPublicData';

export class InstanceDFDetailData extends ComPublicData {
  /** Id of the hero. */
  id = 0;
  /** Indexes of the next level and of the last one won; -1 for none. They are equal if no further level is unlocked. */
  idx = 0;
  hadIdx = -1;
  /** Opponents by level id, as "hero id_power". */
  data: Record<string, string> = {};
}
