import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { CommonRankingItem } from '../../ui/widgets/CommonRankingItem';
import { ResouMapData } from '../ResouMapData';

const AWARDS = 139;
const ROWS = 8;

const rowOf = (...aryParam: string[]) => Object.assign(new CommonRankingItem(), { aryParam });

/** Servers by the value of their plots; whoever held as much earlier stands higher. */
export function plotRanking(): { aryItem: CommonRankingItem[]; pOwnItem: CommonRankingItem; nOwnRank: number } {
  const servers = CrossServerLogic.inst;
  const own = servers.getOwnServiceID();
  const award = (rank: number) => TemplateReader.getRankAward(AWARDS, rank);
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
  const nOwnRank = ranked.findIndex(({ server }) => server === own) + 1;
  while (aryItem.length < ROWS) aryItem.push(rowOf('', '', award(aryItem.length + 1)));
  return { aryItem, nOwnRank, pOwnItem: aryItem[nOwnRank - 1] ?? rowOf(servers.getServiceName(own), '0', '') };
}
