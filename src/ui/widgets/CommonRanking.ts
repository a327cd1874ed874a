import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../framework/QF_Window';
import { CommonRankingItem } from './CommonRankingItem';
import type { CommonRankingParam } from './CommonRankingParam';
import { ComSlot } from './ComSlot';

type Row = UiOf<'Common/rank_row'>;

const TITLE_TEXT = 105111;
const PLOT_RANKING_TEXT = 802104;
const COLUMNS: TextId[] = [Text.RANK, Text.NAME, 105216, 105215];
const TITLES = ['text_title_0', 'text_title_1', 'text_title_2', 'text_title_3'] as const;
const NO_VALUE = '--';
/** Kinds of rankings (`nType`) that show the player's own rank in a separate row. */
const WITH_OWN_ROW: readonly number[] = [1, 4, 5, 8];
/** Kinds of rankings that also show ranks that no player has reached. */
const WITH_EMPTY_ROWS: readonly number[] = [5, 6, 8];
const TYPE_WITH_HEADS = 6;
/** In rankings with a `nType` from 1 to this one, each name has the flag of a legion. */
const LAST_TYPE_WITH_FLAG = 6;
/** The ranking of occupied plots in a contest between servers. */
const TYPE_PLOT_RANKING = 8;
/** Pages of "c_text": whether a tip is shown above the ranking. */
enum TipPage {
  NONE,
  SHOWN,
  PLOT_RANKING,
}
const OWN_ROW_PAGE = 0;
/** Page of "rank" without a medal. The first three pages show the medals of the first three ranks. */
const NO_MEDAL = 3;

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
    list.itemRenderer = (index, row) => this.drawRow(row, this.record.aryItem[index], index + 1);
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

    // The player's own rank below the list: in a row like the others, or only as a number.
    const { nOwnRank } = record;
    const hasOwnRow = WITH_OWN_ROW.includes(record.nType);
    view.setPage('c_type', hasOwnRow);
    if (hasOwnRow) {
      const ownItem = record.pOwnItem ?? record.aryItem[nOwnRank - 1] ?? new CommonRankingItem();
      this.drawRow(view.getChild('com_own'), ownItem, nOwnRank, { isOwnRow: true });
    } else {
      const rank = nOwnRank > 0 ? nOwnRank : NO_VALUE;
      view.getChild('text_own_rank').text = TemplateReader.getLanguageById(Text.OWN_RANK, [rank]);
    }
  }

  /** Shows a rank with the name, score and rewards of its player. `rank` is 0 for a player without a rank. */
  private drawRow(row: Row, item: CommonRankingItem, rank: number, { isOwnRow = false } = {}): void {
    const { nType } = this.record;
    const [nameText = '', score = '', rewards = ''] = item.aryParam;
    const isRankFree = WITH_EMPTY_ROWS.includes(nType) && !nameText;
    // Two backgrounds alternate in the list.
    const background = (rank - 1) % 2;
    row.setPage('rowType', isOwnRow ? OWN_ROW_PAGE : background);
    row.setPage('c_type', nType);
    row.setPage('c_none', isRankFree);
    const hasMedal = rank >= 1 && rank <= 3;
    row.setPage('rank', hasMedal ? rank - 1 : NO_MEDAL);
    row.getChild('text_rank').text = rank < 1 ? NO_VALUE : String(rank);
    row.getChild('text_name').text = this.playerName(nameText);
    this.drawHead(row, item);
    row.getChild('text_score').text = score || NO_VALUE;

    const rewardEntries = splitList(rewards);
    const list = row.getChild('lst_item');
    list.itemRenderer = (index, cell) => {
      const [type, itemID, itemValue] = rewardEntries[index].split(':').map(Number);
      ComSlot.createEx(cell, { type, itemID, itemValue, isClick: true });
    };
    list.numItems = rewardEntries.length;
  }

  /** The player's name, with the flag of his legion if `nameText` has the form "name,flag". */
  private playerName(nameText: string): string {
    if (!nameText) return NO_VALUE;
    const { nType } = this.record;
    const [name, flag] = nameText.split(',');
    const hasFlag = (nType >= 1 && nType <= LAST_TYPE_WITH_FLAG) || flag !== undefined;
    return hasFlag ? ManageBasis.LegionLogic.formatLegionFlagName(name, flag) : nameText;
  }

  /** Shows the player's head in rankings that have one. A tap on it opens his profile. */
  private drawHead(row: Row, item: CommonRankingItem): void {
    // "name,flag,portrait" in rankings with heads.
    const [player = ''] = item.aryParam;
    const head = row.getChild('com_player');
    // List rows are reused: remove the previous player's head.
    head.offAll(this);
    head.visible = !!player;
    const hasHeads = this.record.nType === TYPE_WITH_HEADS;
    if (!hasHeads || !player) return;
    const [, , portrait] = player.split(',');
    ManageBasis.classes.PlayerHeadFrameLogic.showHeadOf(head, portrait);
    const uid = item.additionaParam?.playerUID;
    if (uid) head.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid }));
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
