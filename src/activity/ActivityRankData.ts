import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { ActivityRankItem, RANKS_LEGION, RANKS_PLAYER } from './ActivityRankItem';

const EVERY_SERVER = -1;

/** A ranking, with the player's own entry. */
export class ActivityRankData {
  aryRank: ActivityRankItem[] = [];
  own: ActivityRankItem | null = null;

  /** Takes over a ranking that the server has sent. With `serverId`, only players of that server are listed. */
  init({ templateRank, own: sentOwn, type }: Messages['ProtoActivity.TemplateRanks'], serverId = EVERY_SERVER): this {
    // Some servers send an empty entry for a player who is not in the ranking.
    const hasOwnEntry = !!sentOwn && !!(sentOwn.rank || sentOwn.param);
    const entries = templateRank.map((entry) => new ActivityRankItem().update(entry, type));
    this.aryRank = entries.filter(({ serviceID }) => serverId === EVERY_SERVER || serviceID === serverId);
    this.own = hasOwnEntry ? new ActivityRankItem().update(sentOwn, type) : (entries.findLast(isOwn) ?? this.own);
    return this;
  }
}

/** Whether an entry is that of the player or of his legion. */
function isOwn({ playerUID, playerUIDType }: ActivityRankItem): boolean {
  if (playerUIDType === RANKS_PLAYER) return playerUID === CharData.playerUid;
  const legion = ManageBasis.classes.LegionData.inst.legionID;
  return playerUIDType === RANKS_LEGION && legion > 0 && playerUID === legion;
}

/** Calls `listener` with each ranking that the server sends, until `owner` removes its listeners. */
export function onRanking(owner: object, listener: (type: number, ranking: ActivityRankData) => void): void {
  GameEventManager.on(GameEventType.ACTIVITY_RANK, owner, ({ rankType, rank }) => {
    // Rankings of legions have negative types, which arrive as unsigned numbers. `| 0` restores the sign.
    if (rank) listener(rankType | 0, new ActivityRankData().init(rank));
  });
}
