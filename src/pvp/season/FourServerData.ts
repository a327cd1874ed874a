import { num } from '../../core/num';
import type { Messages } from '../../generated/proto/messages';
import { copyOf } from '../../proto/codec';

/** A server in the war of four servers, represented by its best legion. */
export class FourServerData {
  factionUid = 0;
  baseRank = 0;
  /** Power of the legion at the time when the war's groups were formed. */
  basePower = 0;
  groupId = 0;
  stage = 1;
  score = 0;
  /** Place in the previous war, from 1; 0 for none. */
  lastRank = 0;
  baseCity = 0;
  serverId = 0;
  /** The last digit is the number of the server's starting area. */
  areaId = 0;

  init(info: Messages['ProtoCrossFactionKing.FactionGroupInfo']): this {
    return Object.assign(this, copyOf(info), { basePower: num(info.basePower) });
  }
}
