import { GameEventManager } from '../core/GameEventManager';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';

const { API } = Proto;
type Ranking = Reply<'ProtoCrossRank_CrossRankInfoReq'>;

/** Rankings of all servers of a season. */
export class CrossRankLogic {
  static rankData: Ranking | null = null;

  static sendRankInfo(rankType: number, count = 10): void {
    Requests.send(API.ProtoCrossRank_CrossRankInfoReq, { rankType, count });
  }

  static recvRankInfo(reply: Ranking): void {
    CrossRankLogic.rankData = reply;
    GameEventManager.eventMsg(API.ProtoCrossRank_CrossRankInfoReq, reply);
  }
}
