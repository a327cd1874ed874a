import { ComPublicData } from '../../core/ComPublicData';
import type { Messages } from '../../generated/proto/messages';

type Details =
  | Messages['ProtoQinHuangTreasure.CollectResourceInfo']
  | Messages['ProtoQinHuangTreasure.WildMonsterInfo']
  | Messages['ProtoQinHuangTreasure.SpaceInfo'];

/** The server's reply about a cell. */
export class RMapFieldInfoData extends ComPublicData {
  /** Type of the details: 0 a resource, 1 a monster, 2 an empty plot. */
  type = 0;
  resp: { resourceInfo?: Details } = {};
}
