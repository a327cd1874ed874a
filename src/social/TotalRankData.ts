import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

export type WireRanks = Messages['ProtoActivity.TemplateRanks'];
type WireRank = Messages['ProtoActivity.TemplateRank'];

export interface TotalRankDataItem {
  /** 0 is not ranked. */
  rank: number;
  playerUID: number;
  /** Head and frame joined by ":"; "own" for the player's. */
  strPlayerHead: string;
  aryParam: string[];
  /** A legion or a hero, by kind of ranking; -1 for none. */
  addData: string | number;
  /** 0 has not moved, 1 is higher than before, 2 lower. */
  ch: number;
  nKXBlueStr: string;
}

function itemOf(entry: WireRank): TotalRankDataItem {
  const { rank, headFrame, icon, param, addData, ch, kxBlue } = entry;
  return {
    rank,
    playerUID: num(entry.playerUid),
    strPlayerHead: headFrame.includes(':') ? headFrame : `${icon}:${headFrame || 0}`,
    aryParam: param.split(':'),
    addData: addData || -1,
    ch,
    nKXBlueStr: kxBlue,
  };
}

/** One ranking in the order of the server. */
export class TotalRankData {
  own: TotalRankDataItem;
  aryRank: TotalRankDataItem[];

  constructor(ranks: WireRanks | undefined, playerUID: number) {
    this.aryRank = ranks?.templateRank.map(itemOf) ?? [];
    this.own = ranks?.own
      ? itemOf(ranks.own)
      : { rank: 0, playerUID, strPlayerHead: 'own', aryParam: [], addData: -1, ch: 0, nKXBlueStr: '' };
  }

  /** Cities change hands faster than the server ranks legions: their counts are the client's own. */
  rankByCities(cities: ReadonlyMap<number, number>): void {
    const { own, aryRank } = this;
    for (const { addData, aryParam } of aryRank) aryParam[1] = String(cities.get(Number(addData)) ?? aryParam[1]);
    aryRank.sort(
      (a, b) => Number(b.aryParam[1]) - Number(a.aryParam[1]) || Number(b.aryParam[2]) - Number(a.aryParam[2]),
    );
    aryRank.forEach((entry, i) => (entry.rank = i + 1));
    const found = aryRank.find(({ addData }) => addData === own.addData);
    own.rank = found?.rank ?? 0;
    own.aryParam = found?.aryParam ?? [];
  }
}
