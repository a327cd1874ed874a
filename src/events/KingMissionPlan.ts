import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { phaseAt, planEnd, planStart } from './kingMissionRules';
import { KingMissionLogic } from './KingMissionLogic';

type Plan = RowOf<typeof TemplateReader.KING_MISSION_PLAN>;

/** The current plan of the king's missions, and the times at which its missions begin and end. */
export class KingMissionPlan {
  static plans = (): readonly Plan[] => TemplateReader.getTemplateArray(TemplateReader.KING_MISSION_PLAN);

  static getCurPlanID(): number {
    return KingMissionLogic.inst.m_data.planID;
  }

  static getCurPlan(): Plan | undefined {
    return KingMissionPlan.plans().find(({ id }) => id === KingMissionPlan.getCurPlanID());
  }

  static getCurPlanName(): string {
    return KingMissionPlan.getCurPlan()?.name ?? '';
  }

  /**
   * Number of the current cycle, from 0. In each cycle, all plans run once. Their missions can differ between the
   * cycles.
   */
  static getCurPhase(): number {
    return phaseAt(KingMissionPlan.plans(), TimeUtil.getTimeDiffDay(CharData.OpenSeverTimeStamp, CharData.time));
  }

  static starTime(): number {
    const plan = KingMissionPlan.getCurPlan();
    const opening = TimeUtil.getMidNightTime(CharData.OpenSeverTimeStamp);
    return plan ? planStart(plan, KingMissionPlan.getCurPhase(), opening) : 0;
  }

  static endTime(): number {
    return planEnd(KingMissionPlan.plans(), KingMissionPlan.starTime());
  }

  static isOn(): boolean {
    return KingMissionPlan.starTime() <= CharData.time && CharData.time <= KingMissionPlan.endTime();
  }
}
