import { ComPublicData } from '../../core/ComPublicData';

export class InstanceDFDetailData extends ComPublicData {
  /** The hero called out. */
  id = 0;
  /** Places on his ladder: of the next level and of the last one won, -1 for none; the same when no further one is open. */
  idx = 0;
  hadIdx = -1;
  /** "opponent_power" by level. */
  data: Record<string, string> = {};
}
