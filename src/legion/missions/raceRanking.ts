import { GameDataConfig } from '../../core/GameDataConfig';
import { text } from '../../core/languageText';
import { TemplateReader } from '../../core/TemplateReader';
import { type TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { CommonRankingItem } from '../../ui/widgets/CommonRankingItem';
import { LegionData } from '../LegionData';

const COLUMN_TEXTS: readonly TextId[] = [105113, 105213, 105216, 105637];
const RANKS_SHOWN = 20;
/** Kind of ranking that shows the legions of the players, and the own rank in a separate row. */
const RANKING_TYPE = 1;

/**
 * Content of the window with the best players of the race. Ranks without a player show only their rewards. The own
 * rank has a separate row if it is not among the listed ones. `panelID` is the panel that opens the window.
 */
export function raceRanking(panelID: number) {
  const { m_aryLegionTaskRaceRanking: players, m_nLegionTaskRaceOwnRanking: nOwnRank } = LegionData.inst;
  const isOwnListed = nOwnRank > 0 && nOwnRank <= RANKS_SHOWN;
  return {
    nType: RANKING_TYPE,
    PanelId: panelID,
    aryTitle: COLUMN_TEXTS.map((id) => text(id)),
    aryItem: Array.from({ length: RANKS_SHOWN }, (_, i) => {
      const player = players[i];
      return player
        ? rankingRow(i + 1, withFlag(player.m_strName, flagOf(player.m_strLegionName)), String(player.m_nScore))
        : rankingRow(i + 1);
    }),
    nOwnRank,
    pOwnItem: isOwnListed ? null : ownRankingRow(nOwnRank),
  };
}

/** Row of the ranking, with the reward for its rank. */
function rankingRow(rank: number, name = '', score = ''): CommonRankingItem {
  const reward = TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_8, rank);
  return Object.assign(new CommonRankingItem(), { aryParam: [name, score, reward] });
}

function ownRankingRow(rank: number): CommonRankingItem {
  const { legionFlagName, m_nLegionTaskRaceOwnScore: score } = LegionData.inst;
  return rankingRow(rank, withFlag(CharData.charName, legionFlagName), String(score));
}

/** A player's name in the form "name,flag". The ranking shows the short name of his legion before it. */
const withFlag = (name: string, flag: string) => (flag ? `${name},${flag}` : name);

/** Short name of a legion, which stands on its flag. */
const flagOf = (legionName: string) =>
  Object.values(LegionData.AllLegionSimpleInfo).find(({ strName }) => strName === legionName)?.strIconName ?? '';
