import { num } from '../core/num';
import type { Messages } from '../proto/gen/messages';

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
    rank, playerUID: num(entry.playerUid), strPlayerHead: headFrame.includes(':') ? headFrame : `${icon}:${headFrame || 0}`,
    aryParam: param.split(':'), addData: addData || -1, ch, nKXBlueStr: kxBlue,
  };
}

/** One ranking in the order of the server. */
export class TotalRankData {
  own: TotalRankDataItem;
  aryRank: TotalRankDataItem[];

  constructor(ranks: WireRanks | undefined, playerUID: number) {
    this.aryRank = ranks?.templateRank.map(itemOf) ?? [];
    this.own = ranks?.own ? itemOf(ranks.own) : { rank: 0, playerUID, strPlayerHead: 'own', aryParam: [], addData: -1, ch: 0, nKXBlueStr: '' };
  }
}

/** Cities change hands faster than the server ranks legions: their counts are the client's own. */
export function rankByCities(ranks: WireRanks, cities: ReadonlyMap<number, number>): WireRanks {
  const values = (entry: WireRank) => entry.param.split(':').map(Number);
  const templateRank = ranks.templateRank
    .map((entry) => {
      const count = cities.get(Number(entry.addData));
      const param = entry.param.split(':');
      if (count) param[1] = String(count);
      return { ...entry, param: param.join(':') };
    })
    .sort((a, b) => values(b)[1] - values(a)[1] || values(b)[2] - values(a)[2])
    .map((entry, i) => ({ ...entry, rank: i + 1 }));
  const found = ranks.own && templateRank.find(({ addData }) => addData === ranks.own!.addData);
  return { ...ranks, templateRank, own: found && { ...ranks.own!, rank: found.rank, param: found.param } };
}
