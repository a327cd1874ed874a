import { ManageBasis } from '../../core/ManageBasis';
import type { LegionBaseInfo } from '../../legion/LegionBaseInfo';
import type { FourServerData } from './FourServerData';

/** Groups of legions in the current war of the four servers, and the places of the previous war. */
export class FourServerWarData {
  /** Legions of each group, the strongest first. */
  aryGroup: FourServerData[][] = [];
  starTime = 0;
  aryLastGroup: FourServerData[] = [];
  nNextStarTime = 0;

  /** Number of the war's current stage, from 1. Each stage is fought on a day of its own. */
  getCurState(): number {
    return this.aryGroup[0]?.[0]?.stage ?? 1;
  }

  /** Index of the group in which the player's legion fights; -1 if it does not take part. */
  getGroupIdx(): number {
    const own = ManageBasis.classes.LegionData.inst.m_nID;
    return this.aryGroup.findIndex((group) => group.some(({ factionUid }) => factionUid === own));
  }

  /** Place of a legion in the previous war; 0 for none. */
  getLastRank(factionUid: number): number {
    return this.aryLastGroup.find((one) => one.factionUid === factionUid)?.lastRank ?? 0;
  }

  /** Legion that had a place in the previous war. */
  getLastLegion(place = 1): LegionBaseInfo | null {
    const last = this.aryLastGroup.find(({ lastRank }) => lastRank === place);
    return (last && ManageBasis.classes.LegionData.AllLegionSimpleInfo[last.factionUid]) ?? null;
  }
}
