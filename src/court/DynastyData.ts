import { ManageBasis } from '../core/ManageBasis';
import type { LegionBaseInfo } from '../legion/LegionBaseInfo';
import type { DynastyLegionData } from './DynastyLegionData';

/** The groups of the throne war between legions, and the result of the last one. */
export class DynastyData {
  /** The legions of the present war by group. */
  aryGroup: DynastyLegionData[][] = [];
  /** The legions of the last war. Their `lastRank` is its result. */
  aryLastGroup: DynastyLegionData[] = [];
  nNextStarTime = 0;

  /** Index of the group in which the player's legion fights; -1 for none. */
  getGroupIdx(): number {
    const ownLegion = ManageBasis.classes.LegionData.inst.legionID;
    return ownLegion ? this.aryGroup.findIndex((group) => group.some((legion) => legion.factionUid === ownLegion)) : -1;
  }

  /** Evening of the throne war: 1 for the battles of the groups, 2 for the final battles. */
  getCurState(): number {
    return this.aryGroup[0]?.[0]?.stage ?? 1;
  }

  getLastRank(legionUid: number): number {
    return this.aryLastGroup.find((legion) => legion.factionUid === legionUid)?.lastRank ?? 0;
  }

  getLastLegion(rank = 1): LegionBaseInfo | null {
    const last = this.aryLastGroup.find((legion) => legion.lastRank === rank);
    return (last && ManageBasis.classes.LegionData.AllLegionSimpleInfo[last.factionUid]) ?? null;
  }
}
