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
const UPDATE_EVENTS = [
  GameEventType.TASK_UPDATE,
  GameEventType.ACTIVITY_UPDATE,
  GameEventType.LEGION_MISSION_PERSON_UPDATE,
];

/** The tab to open for `record`. A player who returns to the dialog sees the tab that was open last. */
export function wantedTab(record: TaskDlgData | null, last: number): number {
  if (!record) return TASK_TYPE.DAILY;
  if (record.isBack()) return last;
  if (record.taskType !== null) return record.taskType;
  return record.tab > 0 ? record.tab - 1 : TASK_TYPE.DAILY;
}

/** Dialog with all tasks that bring rewards. Each kind of task that is open to the player has a tab. */
export class Task extends QF_Dialog<'Task/Task'> {
  m_aryShowTaskType: Tab[] = [];
  m_nTaskType = NONE;
  private readonly m_mapTask = new Map<Tab, Page>();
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

  override onDisplay(record: TaskDlgData | null = null): boolean {
    TaskLogic.sendInitMsg();
    this.m_aryShowTaskType = (Object.keys(taskTabs).map(Number) as Tab[]).filter(
      (type) => taskPages.has(type) && taskTabs[type].isOpen(),
    );
    if (!this.m_aryShowTaskType.length) return false;
    super.onDisplay(record);
    this.record = record;
    const wanted = wantedTab(record, this.m_nTaskType) as Tab;
    this.switchTab(this.m_aryShowTaskType.includes(wanted) ? wanted : NONE);
    for (const event of UPDATE_EVENTS) GameEventManager.on(event, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.drawTabs();
  }

  private update(): void {
    const shown = this.m_nTaskType as Tab;
    const others = this.m_aryShowTaskType.filter((type) => type !== shown);
    if (!others.length || taskTabs[shown]?.isOpen() !== false) {
      this.drawTabs();
      return;
    }
    // The shown tab is no longer available: show the first of the others.
    this.m_aryShowTaskType = others;
    this.record = null;
    this.switchTab(NONE);
  }

  private drawTabs(): void {
    const list = this.view.getChild('lst_fun');
    list.numItems = this.m_aryShowTaskType.length;
    list.selectedIndex = this.m_aryShowTaskType.indexOf(this.m_nTaskType as Tab);
  }

  private drawTab(index: number, item: UiOf<'Task/Task.lst_fun_item'>): void {
    const { title, redDot } = taskTabs[this.m_aryShowTaskType[index]];
    item.setPage('cState', 0);
    item.getChild('title').text = TemplateReader.getLanguageById(title);
    item.showRedPoint(redDot());
  }

  switchTab(type: Tab | typeof NONE): void {
    const kind = type === NONE ? this.m_aryShowTaskType[0] : type;
    const { make, packages = [] } = taskPages.get(kind)!;
    if (!ResourcesManager.inst.IsAddPackage(packages)) {
      openPanel(PanelManageIdx.COMMON_ONLOADING);
      ResourcesManager.inst.AddPackage(packages, Callback.of(this, this.showLoaded, [kind]));
      return;
    }
    this.leavePage();
    let page = this.m_mapTask.get(kind);
    if (!page) this.m_mapTask.set(kind, (page = make()));
    this.m_comTask = page;
    this.view.getChild('com_page').addChild(page);
    this.fitPage();
    page.onDisplay(this.record);
    this.m_nTaskType = kind;
    this.drawTabs();
  }

  /** Shows the page after its UI packages are loaded. They stay loaded as long as the dialog's own packages. */
  private showLoaded(kind: Tab): void {
    const panels = ManageBasis.PanelManage;
    panels.hidePanel(PanelManageIdx.COMMON_ONLOADING);
    const dialogRow = panels.getPanelData(PanelManageIdx.TASK_DLG);
    const { packages = [] } = taskPages.get(kind)!;
    if (dialogRow) dialogRow.resName = [...new Set([...dialogRow.resName, ...packages])];
    if (panels.IsPanelShow(PanelManageIdx.TASK_DLG) && ResourcesManager.inst.IsAddPackage(packages))
      this.switchTab(kind);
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

  private fitPage(): void {
    const place = this.view?.findChild('com_page');
    if (place) this.m_comTask?.view.setSize(place.width, place.height);
  }

  override onHide(): void {
    super.onHide();
    this.leavePage();
  }
}
