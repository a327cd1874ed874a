import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';
import { copyOf } from '../proto/codec';

/** A legion that takes part in the throne war. */
export class DynastyLegionData {
  factionUid = 0;
  /** The legion's power at the time when the groups were formed. */
  basePower = 0;
  baseCity = 0;
  baseRank = 0;
  groupId = 0;
  score = 0;
  serverId = 0;
  /** Final rank from 1; 0 when the legion has none. */
  lastRank = 0;
  stage = 1;

  constructor(info: Messages['ProtoFactionKing.FactionGroupInfo']) {
    Object.assign(this, copyOf(info), { factionUid: num(info.factionUid), basePower: num(info.basePower) });
  }
}
