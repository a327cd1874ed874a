import { ManageBasis } from '../core/ManageBasis';
import type { LegionBaseInfo } from '../legion/LegionBaseInfo';
import type { FourServerData } from './FourServerData';

/** Groups of legions in the current war of the four servers, and the places of the previous war. */
export class FourServerWarData {
  /** Legions of each group, the strongest first. */
  aryGroup: FourServerData[][] = [];
  starTime = 0;
  aryLastGroup: FourServerData[] = [];
  nNextStarTime = 0;

  getCurState(): number {
    return this.aryGroup[0]?.[0]?.stage ?? 1;
  }

  getGroupIdx(): number {
    const own = ManageBasis.classes.LegionData.inst.m_nID;
    return this.aryGroup.findIndex((group) => group.some(({ factionUid }) => factionUid === own));
  }

  getLastRank(factionUid: number): number {
    return this.aryLastGroup.find((one) => one.factionUid === factionUid)?.lastRank ?? 0;
  }

  getLastLegion(place = 1): LegionBaseInfo | null {
    const last = this.aryLastGroup.find(({ lastRank }) => lastRank === place);
    return (last && ManageBasis.classes.LegionData.AllLegionSimpleInfo[last.factionUid]) ?? null;
  }
}
