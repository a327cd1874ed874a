import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import type { RowOf } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { report } from '../engine/report';
import { CharData } from '../player/CharData';
import { PlayerLogic } from '../player/PlayerLogic';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { inPhase, phaseAt, planEnd, planStart } from './kingMissionRules';

// The king gives missions to all players of the server. They belong to a plan, for example "Full Granaries". When a
// plan has ended, the next one begins. Some missions are solved by all players together, others by each player for
// himself.
//
// `recvGetInfo` stores everything that the server sends about them. The other methods say which plan runs, which
// missions it has, and whether the player can claim a reward.

const { API } = Proto;
const REACHED = 1;

/** What a request about the king's missions asks for. Replies have the same numbers. */
export enum KingMissionAsk {
  STATE,
  RANKING,
  PROGRESS,
  CLAIM,
  NEW_PLAN,
}

/** Pages of the king mission window. */
export enum KingMissionPage {
  ALL = -1,
  RANKING,
  SERVER,
  OWN,
}

export type KingMission = RowOf<typeof TemplateReader.KING_MISSION>;
type Plan = RowOf<typeof TemplateReader.KING_MISSION_PLAN>;

/** What the server has sent about the missions. */
export class KingMissionData {
  /** Id of the current plan. */
  planID = 1;
  /** What all players together have achieved in the current plan. */
  serverProgress = 0;
  /** Rewards of the claimed missions, by mission id. */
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

  static plans = (): readonly Plan[] => TemplateReader.getTemplateArray(TemplateReader.KING_MISSION_PLAN);

  static getCurPlanID(): number {
    return KingMissionLogic.inst.m_data.planID;
  }

  static getCurPlan(): Plan | undefined {
    return KingMissionLogic.plans().find(({ id }) => id === KingMissionLogic.getCurPlanID());
  }

  static getCurPlanName(): string {
    return KingMissionLogic.getCurPlan()?.name ?? '';
  }

  /** Number of the current cycle, from 0. In each cycle, all plans run once. Their missions can differ between the cycles. */
  static getCurPhase(): number {
    return phaseAt(KingMissionLogic.plans(), TimeUtil.getTimeDiffDay(CharData.OpenSeverTimeStamp, CharData.time));
  }

  static starTime(): number {
    const plan = KingMissionLogic.getCurPlan();
    const opening = TimeUtil.getMidNightTime(CharData.OpenSeverTimeStamp);
    return plan ? planStart(plan, KingMissionLogic.getCurPhase(), opening) : 0;
  }

  static endTime(): number {
    return planEnd(KingMissionLogic.plans(), KingMissionLogic.starTime());
  }

  static isOn(): boolean {
    return KingMissionLogic.starTime() <= CharData.time && CharData.time <= KingMissionLogic.endTime();
  }

  /**
   * Missions on a page of the window in the current cycle (the king's plans are repeated in cycles). Claimed ones come
   * last.
   */
  static missionsOf(page: KingMissionPage): KingMission[] {
    const plan = KingMissionLogic.getCurPlan();
    if (!plan) return [];
    // `ptype` is for the missions of each player, `stype` for those of the whole server.
    const typesByCycle = page === KingMissionPage.OWN ? plan.ptype : plan.stype;
    const type = inPhase(typesByCycle, KingMissionLogic.getCurPhase());
    const isClaimed = ({ id }: KingMission) => Number(KingMissionLogic.isReceived(id));
    return TemplateReader.getTemplateArray(TemplateReader.KING_MISSION)
      .filter((mission) => mission.type === type)
      .sort((a, b) => isClaimed(a) - isClaimed(b) || a.id - b.id);
  }

  static isReceived(id: number): boolean {
    return !!KingMissionLogic.inst.m_data.mapServerProgressReceived[id];
  }

  /** Progress of a personal mission. If it has several parts, one that can be claimed is preferred. */
  static unitOf(id: number) {
    const units = PlayerLogic.funcMissDt.KingMission?.procs.get(id)?.units ?? [];
    return units.find(({ state }) => state === REACHED) ?? units.at(0);
  }

  /** Whether the player can claim the reward of a mission, on one page of the window or on any. */
  static isShowRedDot(page = KingMissionPage.ALL): boolean {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.KING_MISSION) || !KingMissionLogic.isOn()) return false;
    const pagesWithMissions = [KingMissionPage.SERVER, KingMissionPage.OWN] as const;
    return pagesWithMissions.some(
      (asked) => (page === KingMissionPage.ALL || page === asked) && KingMissionLogic.hasReward(asked),
    );
  }

  /** Missions of the server have one common progress, personal missions have one each. */
  private static hasReward(page: KingMissionPage.SERVER | KingMissionPage.OWN): boolean {
    const { serverProgress } = KingMissionLogic.inst.m_data;
    const isReached = ({ id, mparam: goal }: KingMission) =>
      page === KingMissionPage.SERVER ? goal <= serverProgress : KingMissionLogic.unitOf(id)?.state === REACHED;
    return KingMissionLogic.missionsOf(page).some(
      (mission) => !KingMissionLogic.isReceived(mission.id) && isReached(mission),
    );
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
