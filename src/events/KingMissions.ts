import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { PlayerLogic } from '../player/PlayerLogic';
import { inPhase } from './kingMissionRules';
import { KingMissionLogic } from './KingMissionLogic';
import { KingMissionPlan } from './KingMissionPlan';

/** State of a personal mission whose reward can be claimed. */
const REACHED = 1;

/** Pages of the king mission window. */
export enum KingMissionPage {
  ALL = -1,
  RANKING,
  SERVER,
  OWN,
}

export type KingMission = RowOf<typeof TemplateReader.KING_MISSION>;

/** The missions of the king's current plan, and whether the player can claim their rewards. */
export class KingMissions {
  /**
   * Missions on a page of the window in the current cycle (the king's plans are repeated in cycles). Claimed ones come
   * last.
   */
  static missionsOf(page: KingMissionPage): KingMission[] {
    const plan = KingMissionPlan.getCurPlan();
    if (!plan) return [];
    // `ptype` is for the missions of each player, `stype` for those of the whole server.
    const typesByCycle = page === KingMissionPage.OWN ? plan.ptype : plan.stype;
    const type = inPhase(typesByCycle, KingMissionPlan.getCurPhase());
    const isClaimed = ({ id }: KingMission) => Number(KingMissions.isReceived(id));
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
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.KING_MISSION) || !KingMissionPlan.isOn()) return false;
    const pagesWithMissions = [KingMissionPage.SERVER, KingMissionPage.OWN] as const;
    return pagesWithMissions.some(
      (asked) => (page === KingMissionPage.ALL || page === asked) && KingMissions.hasReward(asked),
    );
  }

  /** Missions of the server have one common progress, personal missions have one each. */
  private static hasReward(page: KingMissionPage.SERVER | KingMissionPage.OWN): boolean {
    const { serverProgress } = KingMissionLogic.inst.m_data;
    const isReached = ({ id, mparam: goal }: KingMission) =>
      page === KingMissionPage.SERVER ? goal <= serverProgress : KingMissions.unitOf(id)?.state === REACHED;
    return KingMissions.missionsOf(page).some((mission) => !KingMissions.isReceived(mission.id) && isReached(mission));
  }
}
