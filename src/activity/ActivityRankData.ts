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

  init({ templateRank, own: sentEntry, type }: Messages['ProtoActivity.TemplateRanks'], serverId = EVERY_SERVER): this {
    // Some servers send an empty entry for a player who is not in the ranking.
    const ownEntry = sentEntry && (sentEntry.rank || sentEntry.param) ? sentEntry : null;
    if (ownEntry) this.own = new ActivityRankItem().update(ownEntry, type);
    this.aryRank = [];
    for (const entry of templateRank) {
      const item = new ActivityRankItem().update(entry, type);
      if (serverId === EVERY_SERVER || item.serviceID === serverId) this.aryRank.push(item);
      if (!ownEntry && isOwn(item)) this.own = item;
    }
    return this;
  }
}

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
