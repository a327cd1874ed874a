import { GameEventManager } from '../core/GameEventManager';
import { Requests } from '../core/Requests';
import { CONTRIBUTION, SERVER_RANKING } from '../pvp/season/seasonRules';
import { Proto, type Reply } from '../proto/Proto';

const { API } = Proto;
type Ranking = Reply<'ProtoCrossRank_CrossRankInfoReq'>;

/** Rankings of a season (contest of four servers): the servers, and the players of all four. */
export class CrossRankLogic {
  /** Types of the rankings of servers and players, and the types of their rewards. */
  static readonly FOURCOUN_SERVERRANK = SERVER_RANKING.type;
  static readonly FOURCOUN_PERSONRANK = CONTRIBUTION.type;
  static readonly FOURCOUN_SERVERREWARD = SERVER_RANKING.awards;
  static readonly FOURCOUN_PERSONREWARD = CONTRIBUTION.awards;

  static rankData: Ranking | null = null;

  static sendRankInfo(rankType: number, count = 10): void {
    Requests.send(API.ProtoCrossRank_CrossRankInfoReq, { rankType, count });
  }

  static recvRankInfo(reply: Ranking): void {
    CrossRankLogic.rankData = reply;
    GameEventManager.eventMsg(API.ProtoCrossRank_CrossRankInfoReq, reply);
  }
}
