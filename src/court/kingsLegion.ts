import { ManageBasis } from '../core/ManageBasis';
import type { LegionBaseInfo } from '../legion/LegionBaseInfo';
import { CharData } from '../player/CharData';

/** The legion that holds the throne of the player's server. */
export function kingsLegion(): LegionBaseInfo | undefined {
  const { LegionData } = ManageBasis.classes;
  return LegionData.AllLegionSimpleInfo[LegionData.getServerKingUID()];
}

/** Whether the player is the king: the leader of the legion that holds the throne. */
export const isKing = () => kingsLegion()?.leaderUid === CharData.playerUid;
