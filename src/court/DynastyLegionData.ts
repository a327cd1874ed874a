import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';
import { copyOf } from '../proto/codec';

/** A legion in the contest for the dynasty. */
export class DynastyLegionData {
  factionUid = 0;
  /** Its power when the groups were made. */
  basePower = 0;
  baseCity = 0;
  baseRank = 0;
  groupId = 0;
  score = 0;
  serverId = 0;
  /** 1 is first, 0 none. */
  lastRank = 0;
  stage = 1;

  constructor(info: Messages['ProtoFactionKing.FactionGroupInfo']) {
    Object.assign(this, copyOf(info), { factionUid: num(info.factionUid), basePower: num(info.basePower) });
  }
}
