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
import { PlayerGroupsData } from '../PlayerGroupsData';
import type { ForceAutoLogData } from './autoRecords';

const { API } = Proto;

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

  override onDisplay(record: ForceAutoLogData | null): boolean {
    super.onDisplay(record);
    if (record) this.m_cType.selectedIndex = record.type === AutoState.CITY ? 0 : 1;
    this.showFromStart();
    GameEventManager.onMsg(API.ProtoGroups_GroupsAddAutoLogReq, this, this.UpData);
    return true;
  }

  private showFromStart(): void {
    this.UpData();
    this.view.getChild('lst_journal').scrollToView(0);
  }

  UpData(): void {
    const ofCities = this.m_cType.selectedIndex === 0;
    this.CurrShowAutoLog = ofCities ? PlayerGroupsData.AutoCWLog : PlayerGroupsData.AutoQHLog;
    if (ofCities) PlayerGroupsData.IsShowCAutoLog = false;
    else PlayerGroupsData.IsShowRAutoLog = false;
    this.view.setPage('c_none', this.CurrShowAutoLog.length ? 0 : 1);
    this.view.getChild('lst_journal').numItems = this.CurrShowAutoLog.length;
  }

  private onItemRender(index: number, row: UiOf<'Force/com_journal.lst_journal_item'>): void {
    const { landId, params, changeTime, rewardStr } = this.CurrShowAutoLog[index];
    row.getChild('text_time').text = TimeUtil.getDateTimeStr(changeTime, TimeUtil.ymd_hms);
    const info = row.getChild('text_info');
    info.text = TemplateReader.getLanguageById2(landId as TextId, ...params.split(','));
    info.offAll(this);
    info.on('link', this, this.onClickItem);
    row.setPage('c_have', rewardStr ? 0 : 1);
    fillRewards(row.getChild('lst_award'), rewardStr);
  }

  /** Opens the map at the cell of a journal entry. `cell`: "x,y" on the field map. */
  private onClickItem(cell: string): void {
    ManageBasis.PanelManage.hideAllNoMainUI();
    followMapLink(`0:${cell}`);
  }
}
