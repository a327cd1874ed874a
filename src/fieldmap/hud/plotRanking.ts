import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { CommonRankingItem } from '../../ui/widgets/CommonRankingItem';
import { ResouMapData } from '../ResouMapData';

const AWARD_TYPE = 139;
const MIN_ROWS = 8;

const rowOf = (...aryParam: string[]) => Object.assign(new CommonRankingItem(), { aryParam });

/**
 * Servers with plots, sorted by the influence that these plots give. Of two servers with equal influence, the one that
 * reached it first is higher.
 */
function serversByInfluence(): { server: number; influence: number }[] {
  return [...ResouMapData.OccupySpaceInfoMap.keys()]
    .map((server) => ({
      server,
      influence: ResouMapData.getServiceOccupiedForceValue(server),
      reachedAt: ResouMapData.OccupySpaceTimeMap.get(server) ?? 0,
    }))
    .filter(({ influence }) => influence > 0)
    .sort((a, b) => b.influence - a.influence || a.reachedAt - b.reachedAt);
}

/** Rows of the servers' ranking by influence (name, influence, reward), and the row of the player's own server. */
export function plotRanking(): { aryItem: CommonRankingItem[]; pOwnItem: CommonRankingItem; nOwnRank: number } {
  const servers = CrossServerLogic.inst;
  const ownServer = servers.getOwnServiceID();
  const rewardOf = (rank: number) => TemplateReader.getRankAward(AWARD_TYPE, rank);
  const ranked = serversByInfluence();
  const aryItem = ranked.map(({ server, influence }, i) =>
    rowOf(servers.getServiceName(server), ComFunConfig.frameValue2(influence), rewardOf(i + 1)),
  );
  const nOwnRank = ranked.findIndex(({ server }) => server === ownServer) + 1;
  // Places without a server show their rewards.
  while (aryItem.length < MIN_ROWS) aryItem.push(rowOf('', '', rewardOf(aryItem.length + 1)));
  return { aryItem, nOwnRank, pOwnItem: aryItem[nOwnRank - 1] ?? rowOf(servers.getServiceName(ownServer), '0', '') };
}
