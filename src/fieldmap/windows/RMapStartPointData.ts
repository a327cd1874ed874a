import { ComPublicData } from '../../core/ComPublicData';
import type { Reply } from '../../proto/Proto';

export class RMapStartPointData extends ComPublicData {
  /** Id of the start area. */
  birthID = 0;
  /** The server's details of the area; null if they were not requested. */
  override ext: Reply<'ProtoQinHuangTreasure_TreasureGetStartAreaDetailInfoReq'> | null = null;
}
