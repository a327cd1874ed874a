import { ComPublicData } from '../../core/ComPublicData';
import type { Reply } from '../../proto/Proto';

export class RMapStartPointData extends ComPublicData {
  /** The start area. */
  birthID = 0;
  /** What the server says about it, when it was asked. */
  override ext: Reply<'ProtoQinHuangTreasure_TreasureGetStartAreaDetailInfoReq'> | null = null;
}
