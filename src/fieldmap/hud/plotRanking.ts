import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { CommonRankingItem } from '../../ui/widgets/CommonRankingItem';
import { ResouMapData } from '../ResouMapData';

const AWARD_TYPE = 139;
const MIN_ROWS = 8;

const rowOf = (...aryParam: string[]) => Object.assign(new CommonRankingItem(), { aryParam });

/**
 * Ranking of the servers by the influence of their plots. Of two servers with equal influence, the one that reached it
 * first is higher.
 */
export function plotRanking(): { aryItem: CommonRankingItem[]; pOwnItem: CommonRankingItem; nOwnRank: number } {
  const servers = CrossServerLogic.inst;
  const ownServer = servers.getOwnServiceID();
  const award = (rank: number) => TemplateReader.getRankAward(AWARD_TYPE, rank);
  const ranked = [...ResouMapData.OccupySpaceInfoMap.keys()]
    .map((server) => ({
      server,
      value: ResouMapData.getServiceOccupiedForceValue(server),
      time: ResouMapData.OccupySpaceTimeMap.get(server) ?? 0,
    }))
    .filter(({ value }) => value > 0)
    .sort((a, b) => b.value - a.value || a.time - b.time);
  const aryItem = ranked.map(({ server, value }, i) =>
    rowOf(servers.getServiceName(server), ComFunConfig.frameValue2(value), award(i + 1)),
  );
  const nOwnRank = ranked.findIndex(({ server }) => server === ownServer) + 1;
  while (aryItem.length < MIN_ROWS) aryItem.push(rowOf('', '', award(aryItem.length + 1)));
  return { aryItem, nOwnRank, pOwnItem: aryItem[nOwnRank - 1] ?? rowOf(servers.getServiceName(ownServer), '0', '') };
}
