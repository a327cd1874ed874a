import { ComPublicData } from '../../core/ComPublicData';
import type { Messages } from '../../generated/proto/messages';

type Details =
  | Messages['ProtoQinHuangTreasure.CollectResourceInfo']
  | Messages['ProtoQinHuangTreasure.WildMonsterInfo']
  | Messages['ProtoQinHuangTreasure.SpaceInfo'];

/** What the server's details of a cell describe. */
export enum CellDetails {
  RESOURCE,
  MONSTER,
  /** A plot without an element. */
  PLOT,
}

/** The server's reply about a cell. */
export class RMapFieldInfoData extends ComPublicData {
  type = CellDetails.RESOURCE;
  resp: { resourceInfo?: Details } = {};
}
