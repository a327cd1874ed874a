import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

// Data of crusades (planned attacks on cities that members of the legion can join) in the client. They have the fields
// of the server's messages, with ordinary numbers in place of 64-bit ones.

type Wire<
  Name extends 'CrusadeCityInfo' | 'ResponseCrusadeInfo' | 'CrusadeCityBattleInfo' | 'CrusadeCityBattleResultInfo',
> = Messages[`ProtoFactionCrusadeCity.${Name}`];
/** The record `T` with `number` in place of `bigint`. */
type Plain<T> = { [Key in keyof T]: T[Key] extends bigint ? number : T[Key] };

/** Converts the 64-bit numbers of a message to ordinary ones. */
function plain<T extends object>(info: T): Plain<T> {
  return Object.fromEntries(
    Object.entries(info).map(([key, value]) => [key, typeof value === 'bigint' ? num(value) : value]),
  ) as Plain<T>;
}

export type CrusadeInfo = Plain<Wire<'CrusadeCityInfo'>>;
export const crusade = (info: Wire<'CrusadeCityInfo'>): CrusadeInfo => plain(info);

/** Details of a crusade (planned attack on a city). */
export interface CrusadeDetail {
  crusadeCityInfos: CrusadeInfo | null;
  responseCrusadeInfo: Plain<Wire<'ResponseCrusadeInfo'>>[];
  crusadeCityBattleInfo: Plain<Wire<'CrusadeCityBattleInfo'>>[];
  crusadeCityBattleResultInfo: Plain<Wire<'CrusadeCityBattleResultInfo'>>[];
}

/**
 * Details of a crusade as the server has sent them. The latest answers and battles come first, and the members who have
 * defeated the most armies.
 */
export function crusadeDetail(info: Messages['ProtoFactionCrusadeCity.CrusadeGetDetailResp']): CrusadeDetail {
  return {
    crusadeCityInfos: info.crusadeCityInfos ? crusade(info.crusadeCityInfos) : null,
    responseCrusadeInfo: info.responseCrusadeInfo.map(plain).sort((a, b) => b.responseTime - a.responseTime),
    crusadeCityBattleInfo: info.crusadeCityBattleInfo.map(plain).sort((a, b) => b.battleTime - a.battleTime),
    crusadeCityBattleResultInfo: info.crusadeCityBattleResultInfo
      .map(plain)
      .sort((a, b) => b.killArmyNum - a.killArmyNum || b.reviveTimes - a.reviveTimes),
  };
}
