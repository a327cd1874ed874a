import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { ActivityRankItem, RANKS_LEGION, RANKS_PLAYER } from './ActivityRankItem';

const EVERY_SERVER = -1;

/** A ranking, and the player's own place in it. */
export class ActivityRankData {
  aryRank: ActivityRankItem[] = [];
  own: ActivityRankItem | null = null;

  init({ templateRank, own: told, type }: Messages['ProtoActivity.TemplateRanks'], serverId = EVERY_SERVER): this {
    // For those without a place some servers send an empty one.
    const own = told && (told.rank || told.param) ? told : null;
    if (own) this.own = new ActivityRankItem().update(own, type);
    this.aryRank = [];
    for (const entry of templateRank) {
      const item = new ActivityRankItem().update(entry, type);
      if (serverId === EVERY_SERVER || item.serviceID === serverId) this.aryRank.push(item);
      if (!own && isOwn(item)) this.own = item;
    }
    return this;
  }
}

function isOwn({ playerUID, playerUIDType }: ActivityRankItem): boolean {
  if (playerUIDType === RANKS_PLAYER) return playerUID === CharData.playerUid;
  const legion = ManageBasis.classes.LegionData.inst.legionID;
  return playerUIDType === RANKS_LEGION && legion > 0 && playerUID === legion;
}

/** Hears the rankings that the server tells until the owner stops listening. */
export function onRanking(owner: object, heard: (type: number, ranking: ActivityRankData) => void): void {
  GameEventManager.on(GameEventType.ACTIVITY_RANK, owner, ({ rankType, rank }) => {
    // Types below 0 come as large numbers.
    if (rank) heard(rankType | 0, new ActivityRankData().init(rank));
  });
}
