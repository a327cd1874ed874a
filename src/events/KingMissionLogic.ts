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

export class KingMissionData {
  planID = 1;
  serverProgress = 0;
  /** Rewards of the claimed missions, by mission id. */
  mapServerProgressReceived: Record<string, string> = {};
  aryRankData: { name: string; val: number }[] = [];
  ownRank = 0;
  ownRankVal = 0;
}

/** Parses a JSON text. If the text is unreadable, reports the error and returns the previous value, `known`. */
function read<T>(text: string, empty: T, known: T): T {
  try {
    return text ? (JSON.parse(text) as T) : empty;
  } catch (error) {
    report(`king mission: unreadable ${text}`, error);
    return known;
  }
}

/**
 * Missions that the king gives to all players of the server. The missions are grouped into plans, which run one after
 * another.
 */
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
    const type =
      plan && inPhase(page === KingMissionPage.OWN ? plan.ptype : plan.stype, KingMissionLogic.getCurPhase());
    const isTaken = ({ id }: KingMission) => Number(KingMissionLogic.isReceived(id));
    return TemplateReader.getTemplateArray(TemplateReader.KING_MISSION)
      .filter((mission) => mission.type === type)
      .sort((a, b) => isTaken(a) - isTaken(b) || a.id - b.id);
  }

  static isReceived(id: number): boolean {
    return !!KingMissionLogic.inst.m_data.mapServerProgressReceived[id];
  }

  /** Progress of a personal mission. If it has several parts, one that can be claimed is preferred. */
  static unitOf(id: number) {
    const units = PlayerLogic.funcMissDt.KingMission?.procs.get(id)?.units ?? [];
    return units.find(({ state }) => state === REACHED) ?? units.at(0);
  }

  static isShowRedDot(page = KingMissionPage.ALL): boolean {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.KING_MISSION) || !KingMissionLogic.isOn()) return false;
    const { serverProgress } = KingMissionLogic.inst.m_data;
    const waits = (shown: KingMissionPage, isReached: (mission: KingMission) => boolean) =>
      (page === KingMissionPage.ALL || page === shown) &&
      KingMissionLogic.missionsOf(shown).some(
        (mission) => !KingMissionLogic.isReceived(mission.id) && isReached(mission),
      );
    return (
      waits(KingMissionPage.SERVER, ({ mparam }) => mparam <= serverProgress) ||
      waits(KingMissionPage.OWN, ({ id }) => KingMissionLogic.unitOf(id)?.state === REACHED)
    );
  }

  static sendGetInfo(type: KingMissionAsk, id = 0): void {
    Requests.send(API.ProtoMission_KingMissionComReq, { type, id }, { once: `${type}_${id}` });
  }

  static recvGetInfo({
    type,
    season,
    serPro,
    rank,
    rankVal,
    rankStr,
    rwdStr,
  }: Reply<'ProtoMission_KingMissionComReq'>): void {
    const { m_data: data } = KingMissionLogic.inst;
    if (type === KingMissionAsk.STATE)
      Object.assign(data, {
        planID: season,
        serverProgress: num(serPro),
        mapServerProgressReceived: read(rwdStr, {}, data.mapServerProgressReceived),
      });
    else if (type === KingMissionAsk.RANKING)
      Object.assign(data, {
        ownRank: rank,
        ownRankVal: num(rankVal),
        aryRankData: read(rankStr, [], data.aryRankData),
      });
    else if (type === KingMissionAsk.PROGRESS) data.serverProgress = num(serPro);
    else if (type === KingMissionAsk.CLAIM) {
      const rewards = read<Record<string, string>>(rwdStr, {}, {});
      Object.assign(data.mapServerProgressReceived, rewards);
      showRewards(Object.values(rewards).join(','));
    } else if (type === KingMissionAsk.NEW_PLAN)
      KingMissionLogic.inst.m_data = Object.assign(new KingMissionData(), { planID: season });
    GameEventManager.event(GameEventType.KING_MISSION_UPDATE);
  }
}
