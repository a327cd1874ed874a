import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { QF_Window } from '../framework/QF_Window';
import { CommonRankingItem } from './CommonRankingItem';
import type { CommonRankingParam } from './CommonRankingParam';
import { drawRankingRow, playerName } from './rankingRow';
import { showWinner } from './rankingParts';

const TITLE_TEXT = 105111;
const PLOT_RANKING_TEXT = 802104;
const COLUMNS: TextId[] = [Text.RANK, Text.NAME, 105216, 105215];
const TITLES = ['text_title_0', 'text_title_1', 'text_title_2', 'text_title_3'] as const;
const NO_VALUE = '--';
/** Kinds of rankings (`nType`) that show the player's own rank in a separate row. */
const WITH_OWN_ROW: readonly number[] = [1, 4, 5, 8];
/** The ranking of occupied plots in a contest between servers. */
const TYPE_PLOT_RANKING = 8;
/** Pages of "c_text": whether a tip is shown above the ranking. */
enum TipPage {
  NONE,
  SHOWN,
  PLOT_RANKING,
}

/**
 * A ranking table that any feature can fill. Each entry has up to three texts: the player as "name,flag,portrait", his
 * score, and the rewards for his rank. `nType` of the record decides how the rows look. While the window is open, the
 * feature can pass new ranks to `updateOpenRanking`.
 */
export class CommonRanking extends QF_Window<'Common/Win_Rank'> {
  private record!: CommonRankingParam;

  constructor() {
    super('Common/Win_Rank');
    const { view } = this;
    this.setTitle({ nLanguageID: TITLE_TEXT });
    TITLES.forEach(
      (name, i) => (view.getChild('com_title').getChild(name).text = TemplateReader.getLanguageById(COLUMNS[i])),
    );
    view.getChild('btn_help').onClick(this, this.onHelp);
    const list = view.getChild('lst_content');
    list.setVirtual();
    list.itemRenderer = (index, row) => {
      const { aryItem, nType, nOwnRank } = this.record;
      const rank = index + 1;
      drawRankingRow(row, aryItem[index], rank, nType, { isOwnRank: rank === nOwnRank });
    };
  }

  /** Keeps a copy of `record`, because `updateOpenRanking` changes it. */
  override onDisplay(record: CommonRankingParam): boolean {
    super.onDisplay(record);
    this.record = ComFunConfig.CopyObject({ ...record, cHandler: null }) as CommonRankingParam;
    this.update();
    return true;
  }

  /** Updates the open ranking. Called by the panel that has opened it when the ranks change. */
  static updateOpenRanking(ranking: Partial<CommonRankingParam>): void {
    const { PanelManage } = ManageBasis;
    if (!PanelManage.IsPanelShow(PanelManageIdx.COMMON_RANKING)) return;
    const shown = PanelManage.getPanelById(PanelManageIdx.COMMON_RANKING)!;
    if (shown.record.PanelId !== ranking.PanelId) return;
    Object.assign(shown.record, ranking);
    shown.update();
  }

  /** Shows the titles of the columns, all ranks, and the player's own rank in a row or as a text. */
  update(): void {
    const { record, view } = this;
    // An empty title keeps the usual name of the column.
    record.aryTitle.forEach((title, i) => {
      if (title && TITLES[i]) view.getChild('com_title').getChild(TITLES[i]).text = title;
    });
    const isPlotRanking = record.nType === TYPE_PLOT_RANKING;
    if (isPlotRanking) this.setTitle({ nLanguageID: PLOT_RANKING_TEXT });
    view.setPage('c_text', isPlotRanking ? TipPage.PLOT_RANKING : TipPage.NONE);
    view.getChild('btn_help').visible = !!record.nHelpId;
    view.getChild('lst_content').numItems = record.aryItem.length;
    const [winnerText = '', score = ''] = record.aryItem[0]?.aryParam ?? [];
    const [, , portrait] = winnerText.split(',');
    showWinner(
      view.getChild('com_winner'),
      winnerText ? { name: playerName(winnerText, record.nType), score, portrait } : null,
    );

    // The player's own rank below the list: with the reward for it, or with a text.
    const { nOwnRank } = record;
    const hasOwnRow = WITH_OWN_ROW.includes(record.nType);
    view.setPage('c_type', hasOwnRow);
    const ownRow = view.getChild('com_own');
    // The note "Not ranked yet" and `text_own_rank`, which rankings without an own row show, have the same place.
    ownRow.getChild('com_place').getChild('text_note').visible = hasOwnRow;
    if (hasOwnRow) {
      const ownItem = record.pOwnItem ?? record.aryItem[nOwnRank - 1] ?? new CommonRankingItem();
      drawRankingRow(ownRow, ownItem, nOwnRank, record.nType, { isOwnRow: true });
    } else {
      const score = record.aryItem[nOwnRank - 1]?.aryParam[1] ?? '';
      const ownItem = { aryParam: [ManageBasis.CharData.charName, score] };
      drawRankingRow(ownRow, ownItem, nOwnRank, record.nType, { isOwnRow: true });
      // `text_own_rank` contains the rank. The score of a lower rank is not known.
      ownRow.getChild('text_rank').text = '';
      ownRow.getChild('text_score').text = score;
      const rank = nOwnRank > 0 ? nOwnRank : NO_VALUE;
      view.getChild('text_own_rank').text = TemplateReader.getLanguageById(Text.OWN_RANK, [rank]);
    }
  }

  private onHelp(): void {
    const { nHelpId } = this.record;
    if (nHelpId) explain(nHelpId, this.view.getChild('btn_help'));
  }

  override onHide(): void {
    super.onHide();
    this.setTitle({ nLanguageID: TITLE_TEXT });
  }
}
