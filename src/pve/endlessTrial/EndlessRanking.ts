import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { topRankPage } from '../topRankPage';
import { InstanceWJSLLogic } from './InstanceWJSLLogic';

const COLUMNS = [105113, 105213, 906005, 105215] as const;
const RANKING_REWARD_TYPE = 19;
export const SHORT_RANKING = 20;

/** The ranking of the endless trial: the first players in a list, and the full ranking in a window of its own. */
export class EndlessRanking {
  constructor(private readonly view: UiOf<'FuBen/ChapterWJSL'>) {
    const ranks = view.getChild('lst_rank');
    ranks.setVirtual();
    ranks.setRenderer(this, this.drawRank);
  }

  show(): void {
    const { aryRank: ranking } = InstanceWJSLLogic.m_data!;
    this.view.getChild('lst_rank').numItems = Math.min(ranking.length, SHORT_RANKING);
  }

  /** Draws a player in the list. A tap opens his profile. */
  private drawRank(index: number, row: UiOf<'FuBen/ChapterWJSL.lst_rank_item'>): void {
    const ranked = InstanceWJSLLogic.m_data?.aryRank[index];
    // The list may still be scrolling when the player logs out, which deletes the ranking.
    if (!ranked) return;
    const { playerUID, name, maxPass, strHead } = ranked;
    row.setPage('row', index % 2);
    row.setPage('rank', topRankPage(index + 1));
    row.getChild('text_idx').text = String(index + 1);
    row.getChild('text_player').text = name;
    row.getChild('title').text = TemplateReader.getLanguageById2(Text.NUMBER_OF_STAGE, maxPass);
    PlayerHeadFrameLogic.showHeadOf(row.getChild('comHead'), strHead);
    row.offAll(this);
    row.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: playerUID }));
  }

  /** Opens the full ranking: each player with his legion, his record and the daily prize for his rank. */
  openFull(): void {
    const { aryRank: ranking, ownRank } = InstanceWJSLLogic.m_data!;
    openPanel(PanelManageIdx.COMMON_RANKING, {
      aryTitle: COLUMNS.map((id) => TemplateReader.getLanguageById(id)),
      aryItem: ranking.map(({ name, strLegionFlagName, strHead, maxPass, rank }) => ({
        aryParam: [
          `${name},${strLegionFlagName},${strHead}`,
          String(maxPass),
          // The server counts ranks from 0.
          TemplateReader.getRankAward(RANKING_REWARD_TYPE, rank + 1),
        ],
      })),
      nOwnRank: ownRank,
    });
  }
}
