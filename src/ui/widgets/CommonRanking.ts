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
const OCCUPATION_TEXT = 802104;
const COLUMNS: TextId[] = [Text.RANK, Text.NAME, 105216, 105215];
const TITLES = ['text_title_0', 'text_title_1', 'text_title_2', 'text_title_3'] as const;
const NO_VALUE = '--';
/** Kinds of rankings (`nType`) that show the player's own rank in a separate row. */
const WITH_OWN_ROW: readonly number[] = [1, 4, 5];
const WITH_EMPTY_ROWS: readonly number[] = [5, 6, 8];
const TYPE_WITH_HEADS = 6;
const LAST_TYPE_WITH_FLAG = 6;
const TYPE_CROSS_SERVER = 8;

/** A ranking table that any feature can fill. */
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
    list.itemRenderer = (index, row) => this.drawRow(row, this.record.aryItem[index], index + 1, false);
  }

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

  override onHide(): void {
    super.onHide();
    this.setTitle({ nLanguageID: TITLE_TEXT });
  }

  update(): void {
    const { record, view } = this;
    record.aryTitle.forEach((title, i) => {
      if (title && TITLES[i]) view.getChild('com_title').getChild(TITLES[i]).text = title;
    });
    view.setPage('c_text', 0);
    view.getChild('btn_help').visible = !!record.nHelpId;
    view.getChild('lst_content').numItems = record.aryItem.length;
    const { nType, nOwnRank } = record;
    const hasOwnRow = WITH_OWN_ROW.includes(nType) || nType === TYPE_CROSS_SERVER;
    view.setPage('c_type', hasOwnRow);
    if (nType === TYPE_CROSS_SERVER) {
      this.setTitle({ nLanguageID: OCCUPATION_TEXT });
      view.setPage('c_text', 2);
    }
    if (hasOwnRow) {
      const item = record.pOwnItem ?? record.aryItem[nOwnRank - 1] ?? new CommonRankingItem();
      this.drawRow(view.getChild('com_own'), item, nOwnRank, true);
    } else {
      view.getChild('text_own_rank').text = TemplateReader.getLanguageById(Text.OWN_RANK, [
        nOwnRank > 0 ? nOwnRank : NO_VALUE,
      ]);
    }
  }

  private drawRow(row: Row, item: CommonRankingItem, rank: number, isOwnRow: boolean): void {
    const { nType } = this.record;
    const [names = '', score = '', rewards = ''] = item.aryParam;
    row.setPage('rowType', isOwnRow ? 0 : (rank - 1) % 2);
    row.setPage('c_type', nType);
    row.setPage('c_none', WITH_EMPTY_ROWS.includes(nType) && !names);
    row.setPage('rank', rank >= 1 && rank <= 3 ? rank - 1 : 3);
    row.getChild('text_rank').text = rank < 1 ? NO_VALUE : String(rank);
    const parts = names.split(',');
    const withFlag = (nType >= 1 && nType <= LAST_TYPE_WITH_FLAG) || parts.length > 1;
    row.getChild('text_name').text = !names
      ? NO_VALUE
      : withFlag
        ? ManageBasis.LegionLogic.formatLegionFlagName(parts[0], parts[1])
        : names;
    const head = row.getChild('com_player');
    head.offAll(this);
    // List rows are reused: hide the previous player's head.
    head.visible = !!names;
    if (nType === TYPE_WITH_HEADS && names) {
      ManageBasis.classes.PlayerHeadFrameLogic.showHeadOf(head, parts[2]);
      const uid = item.additionaParam?.playerUID;
      if (uid) head.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid }));
    }
    row.getChild('text_score').text = score || NO_VALUE;
    const entries = splitList(rewards);
    const list = row.getChild('lst_item');
    list.itemRenderer = (index, cell) => {
      const [type, itemID, itemValue] = entries[index].split(':').map(Number);
      ComSlot.createEx(cell, { type, itemID, itemValue, isClick: true });
    };
    list.numItems = entries.length;
  }

  private onHelp(): void {
    const { nHelpId } = this.record;
    if (nHelpId) explain(nHelpId, this.view.getChild('btn_help'));
  }
}
