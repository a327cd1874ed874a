import { ManageBasis } from '../core/ManageBasis';
import type { DynastyLegionData } from './DynastyLegionData';

/** The groups of the contest for the dynasty, and how the last one ended. */
export class DynastyData {
  aryGroup: DynastyLegionData[][] = [];
  aryLastGroup: DynastyLegionData[] = [];
  nNextStarTime = 0;

  getGroupIdx(): number {
    const own = Number(ManageBasis.classes.LegionData?.inst.legionID ?? 0);
    return own ? this.aryGroup.findIndex((group) => group.some((legion) => legion.factionUid === own)) : -1;
  }

  /** The stage of the contest, 1 or 2. */
  getCurState(): number {
    return this.aryGroup[0]?.[0]?.stage ?? 1;
  }

  getLastRank(legionUid: number): number {
    return this.aryLastGroup.find((legion) => legion.factionUid === Number(legionUid))?.lastRank ?? 0;
  }

  getLastLegion(rank = 1): object | null {
    const uid = this.aryLastGroup.find((legion) => legion.lastRank === rank)?.factionUid;
    const legions = (ManageBasis.classes.LegionData?.inst as { AllLegionSimpleInfo?: Record<string, object> } | undefined)?.AllLegionSimpleInfo;
    return (uid && legions?.[uid]) || null;
  }
}
