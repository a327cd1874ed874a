import { ActivityLogic } from '../../activity/ActivityLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { splitList } from '../../core/splitList';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { type WorldBossRankAward, WorldBossData } from '../WorldBossData';

/** Pages of `c_num`: 0 to 2 are the medals of the first three ranks, 3 is any other rank, 4 is no rank. */
const UNRANKED_PAGE = 4;
const NO_VALUE = '--';

/** Name of a player with the tag of his legion. */
export function nameWithLegion({ name, factionUid }: Pick<WorldBossRankAward, 'name' | 'factionUid'>): string {
  const legion = factionUid ? LegionData.getLegionSimpleInfo(factionUid) : null;
  return legion ? ComFunConfig.getFormatName(legion.strIconName, name) : name;
}

export const ownName = (): string => nameWithLegion({ name: CharData.charName, factionUid: LegionData.inst.legionID });

interface RankingRow {
  setPage(controller: 'c_num', page: number | boolean): unknown;
  getChild(name: 'text_num' | 'text_name' | 'text_damage'): { text: string };
}

/** Fills a row of the damage ranking. `rank` is 0 for a player who has not attacked yet. */
export function showPlace(row: RankingRow, name: string, rank: number, damage?: number): void {
  row.setPage('c_num', rank > 0 ? Math.min(rank - 1, UNRANKED_PAGE - 1) : UNRANKED_PAGE);
  row.getChild('text_num').text = rank > 0 ? String(rank) : NO_VALUE;
  row.getChild('text_name').text = name;
  row.getChild('text_damage').text = damage ? ComFunConfig.frameValue(damage) : NO_VALUE;
}

const UNKNOWN_ITEM = '4:ask:-1';
const LAST_PLACE = 9999;

/**
 * Reward for the player's current rank in the damage ranking, on request with what a festival adds. Before his first
 * attack he has no rank: then there are as many question marks as the lowest rank has rewards.
 */
export function ownReward(withExtra: boolean): string {
  const rank = WorldBossData.inst.MyRankAwardData?.rank ?? 0;
  if (rank > 0) return WorldBossData.getRankAward(rank, withExtra);
  const festivalExtra = withExtra ? ActivityLogic.getActivityHolidayWelfare(true) : '';
  return splitList(WorldBossData.getRankAward(LAST_PLACE) + festivalExtra)
    .map(() => UNKNOWN_ITEM)
    .join(',');
}
