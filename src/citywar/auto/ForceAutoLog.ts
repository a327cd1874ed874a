import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { Messages } from '../../generated/proto/messages';
import { Proto } from '../../proto/Proto';
import { followMapLink } from '../../social/followMapLink';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { AutoState } from '../AutoState';
import { PlayerGroupsData, JournalPage } from '../PlayerGroupsData';
import type { ForceAutoLogData } from './autoRecords';

const { API } = Proto;
/** Pages of the controller `c_have` in a journal entry. */
enum EntryPage {
  WITH_REWARDS,
  WITHOUT_REWARDS,
}

/** Pages of the controller `c_sign`: the picture beside a journal entry. */
enum Sign {
  NEWS,
  WATCH,
  ATTACK,
  DEFENCE,
  RETURN,
  DEFEAT,
}
/** By the id of the entry's text. Other entries have the sign `NEWS`. */
const SIGNS: Record<number, Sign> = {
  109041: Sign.ATTACK,
  109104: Sign.DEFENCE,
  109105: Sign.WATCH,
  109106: Sign.RETURN,
  109107: Sign.DEFEAT,
};

const HEIGHT_WITHOUT_REWARDS = 76;
/** Links normally have a light blue, which is hard to read on paper. */
const LINK_ON_PAPER_COLOR = '#1f5a9c';

/** Window with the journal (log of events) of the automatic dispatches. */
export class ForceAutoLog extends QF_Window<'Force/com_journal'> {
  /** The open page of the journal. `PlayerGroupsData` reads it from this controller. */
  readonly m_cType = this.view.getController('c_type');
  private CurrShowAutoLog: Messages['ProtoGroups.AutoGroupLog'][] = [];

  constructor() {
    super('Force/com_journal');
    const list = this.view.getChild('lst_journal');
    list.setVirtual();
    list.setRenderer(this, this.onItemRender);
    this.view.getChild('lst_tab').on('clickitem', this, this.showFromStart);
  }

  /** Opens the journal of the automatic dispatch that `record` names. */
  override onDisplay(record: ForceAutoLogData | null): boolean {
    super.onDisplay(record);
    if (record)
      this.m_cType.selectedIndex = record.type === AutoState.CITY ? JournalPage.CITIES : JournalPage.FIELD_MAP;
    this.showFromStart();
    GameEventManager.onMsg(API.ProtoGroups_GroupsAddAutoLogReq, this, this.UpData);
    return true;
  }

  private showFromStart(): void {
    this.UpData();
    this.view.getChild('lst_journal').scrollToView(0);
  }

  /** Lists the entries of the open page, which are read now. */
  UpData(): void {
    const isCityPage = this.m_cType.selectedIndex === JournalPage.CITIES;
    this.CurrShowAutoLog = isCityPage ? PlayerGroupsData.AutoCWLog : PlayerGroupsData.AutoQHLog;
    if (isCityPage) PlayerGroupsData.IsShowCAutoLog = false;
    else PlayerGroupsData.IsShowRAutoLog = false;
    this.view.setPage('c_none', !this.CurrShowAutoLog.length);
    this.view.getChild('lst_journal').numItems = this.CurrShowAutoLog.length;
  }

  /** Draws an entry: its time, what has happened, and the rewards. Coordinates in the text are links to the map. */
  private onItemRender(index: number, row: UiOf<'Force/com_journal.lst_journal_item'>): void {
    const { landId: textId, params, changeTime, rewardStr } = this.CurrShowAutoLog[index];
    row.getChild('text_time').text = TimeUtil.getDateTimeStr(changeTime, TimeUtil.ymd_hms);
    const info = row.getChild('text_info');
    const text = TemplateReader.getLanguageById2(textId as TextId, ...params.split(','));
    info.text = text.replace(/<a .*?<\/a>/g, `[color=${LINK_ON_PAPER_COLOR}]$&[/color]`);
    info.offAll(this);
    info.on('link', this, this.onClickItem);
    row.height = rewardStr ? row.initHeight : HEIGHT_WITHOUT_REWARDS;
    row.setPage('c_sign', SIGNS[textId] ?? Sign.NEWS);
    row.setPage('c_have', rewardStr ? EntryPage.WITH_REWARDS : EntryPage.WITHOUT_REWARDS);
    fillRewards(row.getChild('lst_award'), rewardStr);
  }

  /** Opens the map at the cell of a journal entry. `cell`: "x,y" on the field map. */
  private onClickItem(cell: string): void {
    ManageBasis.PanelManage.hideAllNoMainUI();
    followMapLink(`0:${cell}`);
  }
}
