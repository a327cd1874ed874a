import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

export type WireRanks = Messages['ProtoActivity.TemplateRanks'];
type WireRank = Messages['ProtoActivity.TemplateRank'];

export enum Change {
  NONE,
  HIGHER,
  LOWER,
}

export interface TotalRankDataItem {
  /** Rank; 0 for not ranked. */
  rank: number;
  playerUID: number;
  /** Portrait and frame, joined by ":"; "own" for the player himself. */
  strPlayerHead: string;
  aryParam: string[];
  /**
   * Additional value, which depends on the ranking: the id of a legion or hero, or a list whose second value is the
   * arena grade. -1 for none.
   */
  addData: string | number;
  /** Change of the rank. */
  ch: Change;
  nKXBlueStr: string;
}

/** Value of `addData` for a ranking without an additional value. */
const NO_ADDITION = -1;
/** Positions of values in `aryParam` of a legion. */
const CITIES = 1;
const POWER = 2;

/** Reads a received entry. `param` holds the values of the ranking's columns, divided by ":". */
function itemOf(entry: WireRank): TotalRankDataItem {
  const { rank, headFrame, icon, param, addData, ch: rankChange, kxBlue: platformMembership } = entry;
  return {
    rank,
    playerUID: num(entry.playerUid),
    // Some rankings send "portrait:frame" in one field, others the two separately.
    strPlayerHead: headFrame.includes(':') ? headFrame : `${icon}:${headFrame || 0}`,
    aryParam: param.split(':'),
    addData: addData || NO_ADDITION,
    ch: rankChange,
    nKXBlueStr: platformMembership,
  };
}

/** A received ranking in the order of the server, and the player's own entry. */
export class TotalRankData {
  own: TotalRankDataItem;
  aryRank: TotalRankDataItem[];

  constructor(ranks: WireRanks | undefined, playerUID: number) {
    this.aryRank = ranks?.templateRank.map(itemOf) ?? [];
    this.own = ranks?.own
      ? itemOf(ranks.own)
      : { rank: 0, playerUID, strPlayerHead: 'own', aryParam: [], addData: NO_ADDITION, ch: 0, nKXBlueStr: '' };
  }

  /** Sorts legions by their current number of cities, because the server updates its ranking less often. */
  rankByCities(cities: ReadonlyMap<number, number>): void {
    const { own, aryRank } = this;
    for (const { addData: legion, aryParam: values } of aryRank)
      values[CITIES] = String(cities.get(Number(legion)) ?? values[CITIES]);
    const valueOf = ({ aryParam: values }: TotalRankDataItem, position: number) => Number(values[position]);
    // Legions with equally many cities are sorted by their power.
    aryRank.sort((a, b) => valueOf(b, CITIES) - valueOf(a, CITIES) || valueOf(b, POWER) - valueOf(a, POWER));
    aryRank.forEach((entry, i) => (entry.rank = i + 1));
    const entryOfOwnLegion = aryRank.find(({ addData: legion }) => legion === own.addData);
    own.rank = entryOfOwnLegion?.rank ?? 0;
    own.aryParam = entryOfOwnLegion?.aryParam ?? [];
  }
}
