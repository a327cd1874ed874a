import { FunctionManage } from '../core/FunctionManage';
import type { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiLoader } from '../engine/ui/UiLoader';
import type { UiText } from '../engine/ui/UiText';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import type { ActivityPage } from './ActivityPage';
import { ActivityParam } from './ActivityParam';
import type { ActivityShowType } from './ActivityShowType';
import { isShowRedDot } from './activityDots';
import { getTabIdx, tabsOf } from './activityTabs';
import { getData, getDataByPanelID } from './heldActivities';
import { pageClasses } from './pages/pageClasses';
import { isStart } from './runningActivities';
import type { TabInfo } from './TabInfo';

const { API } = Proto;
const NONE = -1;
const TAB_HEIGHT = 76;
const GROUP_ENTRY_HEIGHT = 64;
/**
 * A page that opened automatically accepts taps after this many checks (ten per second) without a window of prizes.
 * Before that, the player may still be tapping to claim earlier rewards.
 */
const CHECKS_BEFORE_TAPS = 10;
const MS_BETWEEN_CHECKS = 100;
const EVENTS = [
  GameEventType.ACTIVITY_UPDATE,
  GameEventType.ACTIVITY_PRIVILEGE,
  GameEventType.ACTIVITY_SIGN_UPDATE,
  GameEventType.ACTIVITY_BOXTREASURE_UPDATE,
  GameEventType.EVENT_GET_BACKMV_INFO,
];
const REPLIES = [API.ProtoActivity_ActivityGetFeedbackAwdReq, API.ProtoActivity_ActivityDailyGiftReq];

type Tab = UiOf<'Activity/ActivityDialog.lst_type_item'>;
type Member = UiOf<'Activity/ActivityDialog.lst_type_item.lst_tab_item'>;
interface Named {
  name: string;
  name2?: string;
  icon: string;
}

/** A dialog with all activities of one kind: a tab for each activity, and the page of the selected activity. */
export abstract class BaseActivity extends QF_Dialog<'Activity/ActivityDialog'> {
  protected abstract readonly m_nActShowType: ActivityShowType;
  /** Id of the game feature whose name is the title of the dialog. */
  protected abstract readonly functionId: FunctionManageIdx;
  m_aryTab: TabInfo[] = [];
  /** Id and tab name of the activity that is shown or was shown last. */
  m_actID = NONE;
  m_actTabName = '';
  private m_comActivity: ActivityPage | null = null;
  /** Pages by panel id. Each page is created only once. */
  private readonly m_ComActivityExamples = new Map<number, ActivityPage>();

  constructor() {
    super('Activity/ActivityDialog');
    const list = this.view.getChild('lst_type');
    list.setRenderer(this, this.onRenderTypeItem);
    list.on('clickitem', this, () => this.updateType(list.selectedIndex));
  }

  private get m_lstType() {
    return this.view.getChild('lst_type');
  }

  /** Updates the tabs. Returns false when there are none. */
  private updateTab(): boolean {
    this.m_aryTab = tabsOf(this.m_nActShowType);
    if (this.m_aryTab.length) this.m_lstType.numItems = this.m_aryTab.length;
    return this.m_aryTab.length > 0;
  }

  override onDisplay(record: ActivityParam | null = null): boolean {
    super.onDisplay(record);
    const [last, lastName] = [this.m_actID, this.m_actTabName];
    this.m_actID = NONE;
    this.m_actTabName = '';
    this.setTitle({ strTitle: FunctionManage.inst.getMixFunctionTm(this.functionId)?.name });
    if (!this.updateTab()) return false;
    const soon = () => timer.callLater(this, this.eventActivityUpdate);
    for (const event of EVENTS) GameEventManager.on(event, this, soon);
    for (const reply of REPLIES) GameEventManager.onMsg(reply, this, soon);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    const requestedId = record && !record.isBack() ? activityIdOf(record) : 0;
    const [wanted, name] = requestedId ? [requestedId, record!.tabName] : [last, lastName];
    const index = Math.max(getTabIdx(this.m_aryTab, wanted, name), 0);
    const isFound = this.m_aryTab[index].isContain(wanted);
    this.updateType(index, isFound ? wanted : 0, record?.isBack() ? { isPanelBack: true } : record);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.leavePage();
  }

  override resize(): void {
    super.resize();
    for (const page of this.m_ComActivityExamples?.values() ?? []) this.fitPage(page);
  }

  private fitPage(page: ActivityPage): void {
    page.fit(this.view.getChild('g_activity'));
  }

  private leavePage(): void {
    this.m_comActivity?.onHide();
    this.m_comActivity?.removeFromParent();
    this.m_comActivity = null;
  }

  /** Opens a tab, or one activity of a group. `record` is passed on to the page. */
  updateType(index: number, activityId = 0, record: Partial<ActivityParam> | null = null): void {
    const tab = this.m_aryTab[index] ?? this.m_aryTab[0];
    if (!activityId && tab.groupID && this.m_comActivity && tab.isContain(this.m_actID)) return this.drawTabs();
    const activity = getData(activityId || tab.first);
    if (!activity) return;
    if (this.m_comActivity && this.m_actID === activity.activityId && this.m_actTabName === tab.tabName)
      return this.drawTabs();
    this.leavePage();
    let page = this.m_ComActivityExamples.get(activity.panel);
    if (!page) {
      const PageClass = pageClasses[activity.panel];
      if (!PageClass) return;
      page = new PageClass();
      this.m_ComActivityExamples.set(activity.panel, page);
      this.fitPage(page);
    }
    this.m_comActivity = page;
    page.touchable = true;
    this.m_actID = activity.activityId;
    this.m_actTabName = tab.tabName;
    this.drawTabs();
    const { tab: part = 0, param = '', isPanelBack = false } = record ?? {};
    page.onDisplay(
      Object.assign(new ActivityParam(), {
        defaultActID: this.m_actID,
        tabName: tab.tabName,
        tab: part,
        param,
        isPanelBack,
      }),
    );
    this.view.addChild(page);
    this.view.addChild(this.m_lstType);
    this.m_lstType.scrollToView(this.m_lstType.selectedIndex);
  }

  /** Draws the tabs. Only the selected group shows its activities. */
  private drawTabs(): void {
    this.m_lstType.selectedIndex = getTabIdx(this.m_aryTab, this.m_actID, this.m_actTabName);
    this.m_lstType.numItems = this.m_aryTab.length;
  }

  private onRenderTypeItem(index: number, item: Tab): void {
    const tab = this.m_aryTab[index];
    const group = tab.groupID ? TemplateReader.getTemplateById(TemplateReader.ActivityGP, tab.groupID) : null;
    const define = getData(tab.first)?.temActivityDefine;
    showName(item.getChild('title'), item.getChild('icon'), group ?? define);
    item.setPage('notice', group || isStart(tab.first) ? 0 : 1);
    item.name = `tab_${define?.panelid}`;
    if (tab.tabName) item.getChild('title').text = tab.tabName;
    item.setPage('c_lbl', group ? 0 : Number(define?.lbl ?? 0));
    item.showRedPoint(tab.isShowRedDot());
    const members = item.getChild('lst_tab');
    const isOpen = !!group && index === this.m_lstType.selectedIndex;
    members.setRenderer(this, (at: number, member: Member) => this.onRenderTypeTabItem(tab, at, member));
    members.numItems = isOpen ? tab.aryActID.length : 0;
    members.selectedIndex = tab.aryActID.indexOf(this.m_actID);
    members.height = members.numItems * GROUP_ENTRY_HEIGHT;
    item.height = TAB_HEIGHT + members.height;
    members.offAll(this);
    members.on('clickitem', this, () => this.updateType(index, tab.aryActID[members.selectedIndex]));
  }

  private onRenderTypeTabItem(tab: TabInfo, index: number, item: Member): void {
    const id = tab.aryActID[index];
    showName(item.getChild('title'), item.getChild('icon'), getData(id)?.temActivityDefine);
    item.setPage('notice', isStart(id) ? 0 : 1);
    item.showRedPoint(isShowRedDot(id));
  }

  /** Redraws the tabs, because their red dots depend on what the player can pay for. */
  protected override belongingsChanged(): void {
    this.eventActivityUpdate();
  }

  /** If the open activity has ended, is hidden or has lost its tab, the first tab opens instead. */
  private eventActivityUpdate(): void {
    if (!this.updateTab()) return this.closeWithPopups();
    const index = getTabIdx(this.m_aryTab, this.m_actID, this.m_actTabName);
    if (index >= 0) return this.updateType(index, this.m_actID);
    ManageBasis.PanelManage.closePopupsOver(this);
    this.updateType(0);
    this.blockTaps();
  }

  /**
   * Blocks taps until one second has passed without a window of prizes. The page has opened automatically, so the next
   * tap could buy something that the player has not looked at.
   */
  private blockTaps(): void {
    const page = this.m_comActivity;
    if (!page) return;
    page.touchable = false;
    let checks = 0;
    const check = () => {
      checks = ManageBasis.PanelManage.isShowingPrizes ? 0 : checks + 1;
      if (checks < CHECKS_BEFORE_TAPS) return;
      timer.clear(this, check);
      page.touchable = true;
    };
    timer.loop(MS_BETWEEN_CHECKS, this, check);
  }

  /**
   * Called every second. Calls `isStart` only because that function requests the rows of activities that have just
   * begun.
   */
  private timeUpdate(): void {
    for (const tab of this.m_aryTab) tab.members.forEach((id) => isStart(id));
  }
}

function showName(title: UiText, icon: UiLoader, named: Named | undefined | null): void {
  title.text = (CharData.isColorGoldSwitch() && named?.name2) || named?.name || '';
  icon.url = named ? ResConfig.getMainInterfaceRes(named.icon) : '';
}

function activityIdOf({ panelID, actplid, defaultActID }: ActivityParam): number {
  const panel = panelID || actplid;
  return (panel ? getDataByPanelID(panel)?.activityId : defaultActID) ?? 0;
}
