import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

export const RANKS_PLAYER = 1;
export const RANKS_LEGION = 2;
/** Rankings of legions have negative types, which arrive as unsigned numbers. */
const isLegionRanking = (type: number) => (type | 0) < 0;

/** An entry in a ranking: a player or a legion. */
export class ActivityRankItem {
  rank = 0;
  playerUID = 0;
  playerUIDType = RANKS_PLAYER;
  serviceID = 0;
  lv = 0;
  addData = '';
  /** Portrait and frame of the player, "icon:frame". */
  strPlayerHead = '';
  /** Values of the ranking's columns, in their order. */
  aryParam: string[] = [];
  icon = 0;
  ch = 0;
  headFrame = '';
  kxBlue = '';
  param1 = '';

  /** Takes over an entry that the server has sent for a ranking of the type `rankType`. */
  update(entry: Messages['ProtoActivity.TemplateRank'], rankType: number): this {
    // `ch` says whether the entry has moved up or down, and `kxBlue` is the player's membership badge of a platform.
    const { rank, icon, addData, ch, headFrame, lv, serverId, kxBlue, param1 } = entry;
    return Object.assign(this, {
      rank,
      icon,
      addData,
      ch,
      headFrame,
      lv,
      kxBlue,
      param1,
      serviceID: serverId,
      playerUID: num(entry.playerUid),
      playerUIDType: isLegionRanking(rankType) ? RANKS_LEGION : RANKS_PLAYER,
      strPlayerHead: `${icon}:${headFrame || 0}`,
      // The values of the ranking's columns.
      aryParam: entry.param.split(':'),
    });
  }
}
