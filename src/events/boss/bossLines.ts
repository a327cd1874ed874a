import { ActivityLogic } from '../../activity/ActivityLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { splitList } from '../../core/splitList';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { type WorldBossRankAward, WorldBossData } from '../WorldBossData';

const UNRANKED = 4;
const NONE = '--';

/** Name of a player with the tag of his legion. */
export function nameWithLegion({ name, factionUid }: Pick<WorldBossRankAward, 'name' | 'factionUid'>): string {
  const legion = factionUid ? LegionData.getLegionSimpleInfo(factionUid) : null;
  return legion ? ComFunConfig.getFormatName(legion.strIconName, name) : name;
}

export const ownName = (): string => nameWithLegion({ name: CharData.charName, factionUid: LegionData.inst.legionID });

interface Line {
  setPage(controller: 'c_num', page: number | boolean): unknown;
  getChild(name: 'text_num' | 'text_name' | 'text_damage'): { text: string };
}

/** Fills a row of the ranking. The first three ranks have their own look. */
export function showPlace(line: Line, name: string, rank: number, damage?: number): void {
  line.setPage('c_num', rank > 0 ? Math.min(rank - 1, UNRANKED - 1) : UNRANKED);
  line.getChild('text_num').text = rank > 0 ? String(rank) : NONE;
  line.getChild('text_name').text = name;
  line.getChild('text_damage').text = damage ? ComFunConfig.frameValue(damage) : NONE;
}

const UNKNOWN_ITEM = '4:ask:-1';
const LAST_PLACE = 9999;

/** Reward for the player's rank. Before his first attack, each item is a question mark. */
export function ownReward(withExtra: boolean): string {
  const rank = WorldBossData.inst.MyRankAwardData?.rank ?? 0;
  if (rank > 0) return WorldBossData.getRankAward(rank, withExtra);
  const all = WorldBossData.getRankAward(LAST_PLACE) + (withExtra ? ActivityLogic.getActivityHolidayWelfare(true) : '');
  return splitList(all)
    .map(() => UNKNOWN_ITEM)
    .join(',');
}
