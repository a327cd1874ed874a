import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { ResourcesManager } from '../ui/framework/ResourcesManager';
import { TASK_TYPE } from './TASK_TYPE';
import type { TaskDlgData } from './TaskDlgData';
import { TaskLogic } from './TaskLogic';
import type { Page } from '../ui/framework/Page';
import { taskPages, taskTabs } from './taskTabs';

type Tab = Exclude<TASK_TYPE, TASK_TYPE.END>;

const NONE = -1;
/** Events after which tabs may get a red dot, open or close. */
const UPDATE_EVENTS = [
  GameEventType.TASK_UPDATE,
  GameEventType.ACTIVITY_UPDATE,
  GameEventType.LEGION_MISSION_PERSON_UPDATE,
];

/**
 * The tab to open for `record`, which selects it by `taskType` or by `tab`, counted from 1. A player who returns to the
 * dialog sees the tab that was open last.
 */
export function wantedTab(record: TaskDlgData | null, lastTab: number): number {
  if (!record) return TASK_TYPE.DAILY;
  if (record.isBack()) return lastTab;
  if (record.taskType !== null) return record.taskType;
  return record.tab > 0 ? record.tab - 1 : TASK_TYPE.DAILY;
}

/**
 * Dialog with all tasks that bring rewards. Each kind of task that is open to the player has a tab with a page of its
 * own, which draws the tasks and claims their rewards. `taskTabs` describes the tabs.
 *
 * `switchTab` shows the page of a tab. A page that needs further UI packages appears when `showLoaded` is called.
 */
export class Task extends QF_Dialog<'Task/Task'> {
  /** The tabs that are open to the player. */
  m_aryShowTaskType: Tab[] = [];
  /** The tab that is shown, or was shown last; `NONE` before the first one. */
  m_nTaskType = NONE;
  /** The pages that have been shown since the dialog was created, by their tab. */
  private readonly m_mapTask = new Map<Tab, Page>();
  /** The page that is shown now. */
  private m_comTask: Page | null = null;
  private record: TaskDlgData | null = null;

  constructor() {
    super('Task/Task');
    const list = this.view.getChild('lst_fun');
    list.setRenderer(this, this.drawTab);
    list.on('clickitem', this, () => {
      // `record` applies only to the page that the dialog opens with: pages that are selected later must not receive
      // it.
      this.record = null;
      this.switchTab(this.m_aryShowTaskType[list.selectedIndex]);
    });
  }

  /** Opens the dialog with the wanted tab, or with the first one if that tab is locked. */
  override onDisplay(record: TaskDlgData | null = null): boolean {
    TaskLogic.sendInitMsg();
    this.m_aryShowTaskType = (Object.keys(taskTabs).map(Number) as Tab[]).filter(
      (type) => taskPages.has(type) && taskTabs[type].isOpen(),
    );
    if (!this.m_aryShowTaskType.length) return false;
    super.onDisplay(record);
    this.record = record;
    const tab = wantedTab(record, this.m_nTaskType) as Tab;
    this.switchTab(this.m_aryShowTaskType.includes(tab) ? tab : this.m_aryShowTaskType[0]);
    for (const event of UPDATE_EVENTS) GameEventManager.on(event, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.drawTabs();
  }

  /** Updates the red dots. If the shown tab is no longer available, removes it and shows the first of the others. */
  private update(): void {
    const shownTab = this.m_nTaskType as Tab;
    const otherTabs = this.m_aryShowTaskType.filter((tab) => tab !== shownTab);
    // While the first page is loading, no tab is shown yet.
    const isTabGone = this.m_nTaskType !== NONE && !taskTabs[shownTab].isOpen();
    if (!isTabGone || !otherTabs.length) {
      this.drawTabs();
      return;
    }
    this.m_aryShowTaskType = otherTabs;
    // The record with which the dialog was opened was meant for the old page.
    this.record = null;
    this.switchTab(otherTabs[0]);
  }

  private drawTabs(): void {
    const list = this.view.getChild('lst_fun');
    list.numItems = this.m_aryShowTaskType.length;
    list.selectedIndex = this.m_aryShowTaskType.indexOf(this.m_nTaskType as Tab);
  }

  private drawTab(index: number, item: UiOf<'Task/Task.lst_fun_item'>): void {
    const { title, redDot } = taskTabs[this.m_aryShowTaskType[index]];
    item.getChild('title').text = TemplateReader.getLanguageById(title);
    item.showRedPoint(redDot());
  }

  /** Shows the page of a tab. If the page needs UI packages that are not loaded yet, loads them first. */
  switchTab(tab: Tab): void {
    const { make, packages = [] } = taskPages.get(tab)!;
    if (!ResourcesManager.inst.IsAddPackage(packages)) {
      openPanel(PanelManageIdx.COMMON_ONLOADING);
      ResourcesManager.inst.AddPackage(packages, Callback.of(this, this.showLoaded, [tab]));
      return;
    }

    this.leavePage();
    let page = this.m_mapTask.get(tab);
    if (!page) this.m_mapTask.set(tab, (page = make()));
    this.m_comTask = page;
    this.view.getChild('com_page').addChild(page);
    this.fitPage();
    page.onDisplay(this.record);
    this.m_nTaskType = tab;
    this.drawTabs();
  }

  /** Shows the page after its UI packages are loaded, unless the player has closed the dialog meanwhile. */
  private showLoaded(tab: Tab): void {
    const { PanelManage } = ManageBasis;
    PanelManage.hidePanel(PanelManageIdx.COMMON_ONLOADING);
    const { packages = [] } = taskPages.get(tab)!;
    // While the dialog is open, the packages in its row stay loaded. Adds those of the page there.
    const dialogRow = PanelManage.getPanelData(PanelManageIdx.TASK_DLG);
    if (dialogRow) dialogRow.resName = [...new Set([...dialogRow.resName, ...packages])];
    const areLoaded = ResourcesManager.inst.IsAddPackage(packages);
    if (PanelManage.IsPanelShow(PanelManageIdx.TASK_DLG) && areLoaded) this.switchTab(tab);
  }

  private leavePage(): void {
    this.m_comTask?.onHide();
    this.m_comTask?.removeFromParent();
    this.m_comTask = null;
  }

  override resize(): void {
    super.resize();
    this.fitPage();
  }

  /** Gives the page the size of its place in the dialog. */
  private fitPage(): void {
    const place = this.view?.findChild('com_page');
    if (place) this.m_comTask?.view.setSize(place.width, place.height);
  }

  override onHide(): void {
    super.onHide();
    this.leavePage();
  }
}
