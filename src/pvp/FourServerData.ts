import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';
import { copyOf } from '../proto/codec';

/** A server, by its best legion, in the war of four servers. */
export class FourServerData {
  factionUid = 0;
  baseRank = 0;
  /** Its power when the groups were made. */
  basePower = 0;
  groupId = 0;
  stage = 1;
  score = 0;
  /** 1 is first, 0 none. */
  lastRank = 0;
  baseCity = 0;
  serverId = 0;
  /** Its last digit says where it sets out. */
  areaId = 0;

  init(info: Messages['ProtoCrossFactionKing.FactionGroupInfo']): this {
    return Object.assign(this, copyOf(info), { basePower: num(info.basePower) });
  }
}
