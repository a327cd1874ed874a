import { KingMissionAsk } from './kingMissionRules';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { report } from '../engine/report';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';

// The king gives missions to all players of the server. They belong to a plan, for example "Full Granaries". When a
// plan has ended, the next one begins. Some missions are solved by all players together, others by each player for
// himself.
//
// `recvGetInfo` stores the plan, the common progress, the claimed rewards and the ranking. A player's own progress comes
// with his other missions (`KingMissions.unitOf`). `KingMissionPlan` says when the current plan runs, and `KingMissions`
// which missions it has.

const { API } = Proto;

/** What the server has sent about the missions. */
export class KingMissionData {
  /** Id of the current plan. */
  planID = 1;
  /** What all players together have achieved in the current plan. */
  serverProgress = 0;
  /** Rewards of the claimed missions, common and personal ones, by mission id. */
  mapServerProgressReceived: Record<string, string> = {};
  /** Ranking of the players by their points in the current plan, and the player's own rank and points. */
  aryRankData: { name: string; val: number }[] = [];
  ownRank = 0;
  ownRankVal = 0;
}

/** Missions that the king gives to all players of the server. */
export class KingMissionLogic {
  private static _inst: KingMissionLogic | null = null;

  static get inst(): KingMissionLogic {
    return (KingMissionLogic._inst ??= new KingMissionLogic());
  }

  m_data = new KingMissionData();

  static receiveLogin(): void {}

  static clearData(): void {
    KingMissionLogic.inst.m_data = new KingMissionData();
  }

  static sendGetInfo(type: KingMissionAsk, id = 0): void {
    Requests.send(API.ProtoMission_KingMissionComReq, { type, id }, { once: `${type}_${id}` });
  }

  /** Stores what the server has sent about the missions. `type` decides which fields of the reply are filled. */
  static recvGetInfo(reply: Reply<'ProtoMission_KingMissionComReq'>): void {
    const { m_data: data } = KingMissionLogic.inst;
    const { season: planID, rwdStr: claimedRewards, rankStr: ranking } = reply;
    switch (reply.type) {
      case KingMissionAsk.STATE:
        data.planID = planID;
        data.serverProgress = num(reply.serPro);
        data.mapServerProgressReceived = parse(claimedRewards, {
          ifEmpty: {},
          ifUnreadable: data.mapServerProgressReceived,
        });
        break;
      case KingMissionAsk.RANKING:
        data.ownRank = reply.rank;
        data.ownRankVal = num(reply.rankVal);
        data.aryRankData = parse(ranking, { ifEmpty: [], ifUnreadable: data.aryRankData });
        break;
      case KingMissionAsk.PROGRESS:
        data.serverProgress = num(reply.serPro);
        break;
      case KingMissionAsk.CLAIM:
        KingMissionLogic.addClaimed(claimedRewards);
        break;
      case KingMissionAsk.NEW_PLAN:
        // A new plan begins without progress and claimed rewards.
        KingMissionLogic.inst.m_data = Object.assign(new KingMissionData(), { planID });
        break;
    }
    GameEventManager.event(GameEventType.KING_MISSION_UPDATE);
  }

  /** Marks missions as claimed and shows their rewards. `text` is a JSON object with the rewards by mission id. */
  private static addClaimed(text: string): void {
    const rewards = parse<Record<string, string>>(text, { ifEmpty: {}, ifUnreadable: {} });
    Object.assign(KingMissionLogic.inst.m_data.mapServerProgressReceived, rewards);
    showRewards(Object.values(rewards).join(','));
  }
}

/** Parses a JSON text from the server. An unreadable text is reported. */
function parse<T>(text: string, { ifEmpty, ifUnreadable }: { ifEmpty: T; ifUnreadable: T }): T {
  try {
    return text ? (JSON.parse(text) as T) : ifEmpty;
  } catch (error) {
    report(`king mission: unreadable ${text}`, error);
    return ifUnreadable;
  }
}
