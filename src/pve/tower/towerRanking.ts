import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { TowerData } from './TowerData';
import type { TowerTeam } from './towerTeams';

const COLUMNS = [Text.RANK, Text.NAME, 705008, 105637] as const;
const RANKING_REWARD_TYPE = 39;
const RANKING_PAGE = 6;

/** Contents of the ranking window. Ranks that nobody holds yet are listed with their rewards. */
export function towerRanking(panelID: number) {
  const { aryRank } = TowerData.inst;
  const ranks = Array.from({ length: numberSetting(Setting.TOWER_RANKS) }, (_, i) => i + 1);
  return {
    nType: RANKING_PAGE,
    PanelId: panelID,
    aryTitle: COLUMNS.map((id) => TemplateReader.getLanguageById(id)),
    aryItem: ranks.map((rank) => rankingRow(rank, aryRank[rank - 1])),
    nOwnRank: aryRank.find(({ playerUid }) => playerUid === CharData.playerUid)?.ranking ?? 0,
  };
}

/** A row of the ranking: player, layer of his highest team, and the reward for the rank. */
function rankingRow(rank: number, team: TowerTeam | undefined) {
  const reward = TemplateReader.getRankAward(RANKING_REWARD_TYPE, rank);
  if (!team) return { aryParam: ['', '', reward] };
  const { name, brief, headFrame, layer, playerUid } = team;
  return {
    aryParam: [[name, brief, headFrame].join(), String(layer), reward],
    additionaParam: { playerUID: playerUid },
  };
}
