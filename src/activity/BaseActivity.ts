import { blockTaps } from './blockTaps';
import { drawTab, type TabItem } from './tabItems';
import { FunctionManage } from '../core/FunctionManage';
import type { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { timer } from '../engine/Timers';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { ActivityInfo } from './ActivityInfo';
import type { ActivityPage } from './ActivityPage';
import { ActivityParam } from './ActivityParam';
import type { ActivityShowType } from './ActivityShowType';
import { getTabIdx, tabsOf } from './activityTabs';
import { getData, getDataByPanelID } from './heldActivities';
import { pageClasses } from './pages/pageClasses';
import { isStart } from './runningActivities';
import type { TabInfo } from './TabInfo';

const { API } = Proto;
/** Value of `m_actID` while no activity is shown. */
const NONE = -1;
/** Events and replies after which the tabs are drawn again. */
const EVENTS = [
  GameEventType.ACTIVITY_UPDATE,
  GameEventType.ACTIVITY_PRIVILEGE,
  GameEventType.ACTIVITY_SIGN_UPDATE,
  GameEventType.ACTIVITY_BOXTREASURE_UPDATE,
  GameEventType.EVENT_GET_BACKMV_INFO,
];
const REPLIES = [API.ProtoActivity_ActivityGetFeedbackAwdReq, API.ProtoActivity_ActivityDailyGiftReq];

/** Id of an activity, and the name of its tab. An activity can have several tabs. */
interface ActivityTab {
  id: number;
  tabName: string;
}

/**
 * A dialog with all activities of one kind. Each activity has a tab and a page. Some activities share the tab of a
 * group, which lists them while it is selected. Others have several tabs, which differ in their names.
 *
 * `updateType` opens the page of an activity: when the dialog opens, after a tap on a tab (`openTab`), and after a tap on
 * an activity in a group. If the page is open already, it only redraws the tabs. After each change of an activity,
 * `eventActivityUpdate` calls it for that purpose, or opens the first tab if the open activity has ended.
 */
export abstract class BaseActivity extends QF_Dialog<'Activity/ActivityDialog'> {
  protected abstract readonly m_nActShowType: ActivityShowType;
  /** Id of the game feature whose name is the title of the dialog. */
  protected abstract readonly functionId: FunctionManageIdx;
  m_aryTab: TabInfo[] = [];
  /** The open page. Null while the dialog is closed. */
  private m_comActivity: ActivityPage | null = null;
  /** Activity id and tab name of the open page. A closed dialog keeps them, to open the same page the next time. */
  m_actID = NONE;
  m_actTabName = '';
  /** Pages by panel id. Each page is created only once. */
  private readonly m_ComActivityExamples = new Map<number, ActivityPage>();

  constructor() {
    super('Activity/ActivityDialog');
    const list = this.view.getChild('lst_type');
    list.setRenderer(this, this.onRenderTypeItem);
    list.on('clickitem', this, () => this.openTab(list.selectedIndex));
  }

  /**
   * Shows the activity that `record` names. Without one, or when the player returns to the dialog, shows the activity
   * that was shown last. If this activity has ended, the first tab opens.
   */
  override onDisplay(record: ActivityParam | null = null): boolean {
    super.onDisplay(record);
    const lastShown = { id: this.m_actID, tabName: this.m_actTabName };
    // No tab is selected until a page opens.
    this.m_actID = NONE;
    this.m_actTabName = '';
    this.setTitle({ strTitle: FunctionManage.inst.getMixFunctionTm(this.functionId)?.name });
    this.updateTab();
    if (!this.m_aryTab.length) return false;

    // Several changes in the same frame cause only one update.
    const updateSoon = () => timer.callLater(this, this.eventActivityUpdate);
    for (const event of EVENTS) GameEventManager.on(event, this, updateSoon);
    for (const reply of REPLIES) GameEventManager.onMsg(reply, this, updateSoon);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);

    const isReturn = !!record?.isBack();
    const { id, tabName } = (isReturn ? null : requestedActivity(record)) ?? lastShown;
    const index = Math.max(getTabIdx(this.m_aryTab, id, tabName), 0);
    const tab = this.m_aryTab[index];
    this.updateType(index, tab.isContain(id) ? id : tab.first, isReturn ? { isPanelBack: true } : record);
    return true;
  }

  /**
   * Opens the first activity of a tab. If the tab is that of a group whose page is open, the player keeps the activity that
   * he has chosen in the group.
   */
  private openTab(index: number): void {
    const tab = this.m_aryTab[index] ?? this.m_aryTab[0];
    const isOpenGroup = !!tab.groupID && !!this.m_comActivity && tab.isContain(this.m_actID);
    if (isOpenGroup) this.drawTabs();
    else this.updateType(index, tab.first);
  }

  /**
   * Opens the page of an activity, and selects its tab. If the page is open already, only redraws the tabs. `record` is
   * passed on to the page.
   */
  updateType(index: number, activityId: number, record: Partial<ActivityParam> | null = null): void {
    const { tabName } = this.m_aryTab[index] ?? this.m_aryTab[0];
    const activity = getData(activityId);
    if (!activity) return;
    // Some activities have several tabs, which differ in their names.
    const isOpen = !!this.m_comActivity && this.m_actID === activity.activityId && this.m_actTabName === tabName;
    if (isOpen) {
      this.drawTabs();
      return;
    }

    this.leavePage();
    const page = this.pageOf(activity);
    if (!page) return;
    this.m_comActivity = page;
    this.m_actID = activity.activityId;
    this.m_actTabName = tabName;
    this.drawTabs();

    // `blockTaps` may have blocked the page when it was shown before.
    page.touchable = true;
    const { tab = 0, param = '', isPanelBack = false } = record ?? {};
    const defaultActID = activity.activityId;
    page.onDisplay(Object.assign(new ActivityParam(), { defaultActID, tabName, tab, param, isPanelBack }));
    this.view.addChild(page);
    // The tabs must stay above the page.
    this.view.addChild(this.m_lstType);
    this.m_lstType.scrollToView(this.m_lstType.selectedIndex);
  }

  /** The page that shows an activity, created on first use. */
  private pageOf({ panel }: ActivityInfo): ActivityPage | null {
    const existing = this.m_ComActivityExamples.get(panel);
    if (existing) return existing;
    const PageClass = pageClasses[panel];
    if (!PageClass) return null;
    const page = new PageClass();
    this.m_ComActivityExamples.set(panel, page);
    this.fitPage(page);
    return page;
  }

  /** Removes the page that is shown. The dialog closes, or another page follows. */
  private leavePage(): void {
    this.m_comActivity?.onHide();
    this.m_comActivity?.removeFromParent();
    this.m_comActivity = null;
  }

  /** Finds the tabs of the current activities, and creates their list items. `drawTabs` then selects one of them. */
  private updateTab(): void {
    this.m_aryTab = tabsOf(this.m_nActShowType);
    if (this.m_aryTab.length) this.m_lstType.numItems = this.m_aryTab.length;
  }

  /** Selects the tab of the open page, and redraws all tabs: only the selected group lists its activities. */
  private drawTabs(): void {
    this.m_lstType.selectedIndex = getTabIdx(this.m_aryTab, this.m_actID, this.m_actTabName);
    this.m_lstType.numItems = this.m_aryTab.length;
  }

  private onRenderTypeItem(index: number, item: TabItem): void {
    const isSelected = index === this.m_lstType.selectedIndex;
    const openFromGroup = (activityId: number) => this.updateType(index, activityId);
    drawTab(item, this.m_aryTab[index], { isSelected, openActivity: this.m_actID }, openFromGroup);
  }

  /**
   * Called after each change of an activity: redraws the tabs. If the open activity has ended, is hidden or has lost its
   * tab, the first tab opens instead.
   */
  private eventActivityUpdate(): void {
    this.updateTab();
    if (!this.m_aryTab.length) return this.closeWithPopups();
    const index = getTabIdx(this.m_aryTab, this.m_actID, this.m_actTabName);
    if (index >= 0) return this.updateType(index, this.m_actID);
    ManageBasis.PanelManage.closePopupsOver(this);
    this.openTab(0);
    // The page has opened automatically: the next tap could buy something that the player has not looked at.
    if (this.m_comActivity) blockTaps(this, this.m_comActivity);
  }

  /** Redraws the tabs, because their red dots depend on what the player can pay for. */
  protected override belongingsChanged(): void {
    this.eventActivityUpdate();
  }

  /**
   * Called every second. Calls `isStart` only because that function requests the rows of activities that have just
   * begun.
   */
  private timeUpdate(): void {
    for (const tab of this.m_aryTab) tab.members.forEach((id) => isStart(id));
  }

  private get m_lstType() {
    return this.view.getChild('lst_type');
  }

  private fitPage(page: ActivityPage): void {
    page.fit(this.view.getChild('g_activity'));
  }

  override resize(): void {
    super.resize();
    for (const page of this.m_ComActivityExamples?.values() ?? []) this.fitPage(page);
  }

  override onHide(): void {
    super.onHide();
    this.leavePage();
  }
}

/** The activity that `record` names by a panel or by its id, and the name of its tab; null if it names none. */
function requestedActivity(record: ActivityParam | null): ActivityTab | null {
  if (!record) return null;
  const panelOfPage = record.panelID || record.actplid;
  const id = panelOfPage ? getDataByPanelID(panelOfPage)?.activityId : record.defaultActID;
  return id ? { id, tabName: record.tabName } : null;
}
