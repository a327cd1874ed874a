import { sendGetReward } from '../activity/claims';
import { ActivityLogic } from '../activity/ActivityLogic';
import { TaskStatus } from '../core/TaskStatus';
import { Text } from '../core/texts';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { LegionData } from '../legion/LegionData';
import { warOrderTasks, dailyTasks, WAR_ORDER_TASK, LIFE_CARD } from './dailyTaskLists';
import { PointBoxes } from './PointBoxes';
import { CLAIMABLE, OPEN, TaskData, type TaskRow } from './TaskData';
import type { TaskDlgData } from './TaskDlgData';
import { openTaskPanel } from './pageHelpers';
import { TaskListPage } from './TaskListPage';
import { PAID_CARDS, TaskLogic, WAR_ORDER } from './TaskLogic';
import { drawButton, drawRewards, drawTexts, flyFromRow, progressText, type TaskItem } from './taskRow';
import { dailyOrder } from './taskRules';
import { TaskType } from './TaskType';

const RECHARGE_TEXT = 110126;
/** Types of war-order tasks that ask the player to spend money or gold. */
const PURCHASE_TYPES = [83, 84];
/** Type of war-order tasks that ask the player to build or improve buildings. */
const BUILDING_TYPE = 8;
/** Type of the daily task that needs a legion. */
const DAILY_LEGION_TYPE = 18;
/** Type of the war-order task that needs a legion. */
const WAR_ORDER_LEGION_TYPE = 88;

/** Entries of `lst_btn`. */
enum ListTab {
  TODAY,
  WAR_ORDER,
}

/**
 * The daily tasks with the reward boxes for their points, and the tasks of the war order (levels with free and paid
 * rewards). Two tabs switch between these lists. `refresh` fills the shown one after each change: `m_aryTaskData` has
 * its tasks, and `draw` draws each of them. `TaskListPage`, the base class, has the list itself.
 *
 * A claimed daily task disappears after the animation of its rewards (`animateClaimed`). Claimed tasks of the war order
 * stay in the list.
 */
export class TaskDaily extends TaskListPage<'Task/TaskDaily'> {
  private readonly points: PointBoxes;
  /** Ids of claimed war-order tasks whose rewards have not been animated yet. */
  private readonly claimedWarOrderTasks = new Set<number>();

  constructor() {
    super('Task/TaskDaily', TaskType.Daily);
    this.view.getChild('lst_btn').on('clickitem', this, () => {
      this.refresh();
      this.list.scrollToView(0);
    });
    this.points = new PointBoxes(this.view.getChild('com_activity'));
  }

  /** Opens the list that `record` asks for. Without payments, there is no war order. */
  override onDisplay(record: TaskDlgData | null = null): boolean {
    super.onDisplay(record);
    const wantedTab = Number(record?.tab2) || ListTab.TODAY;
    this.view.getChild('lst_btn').selectedIndex = SysGameConfig.NOSHOWPAYFLAG ? ListTab.TODAY : wantedTab;
    this.showList();
    GameEventManager.on(GameEventType.TASK_UPDATE, this, this.refresh);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.refresh);
    return true;
  }

  private get showsWarOrder(): boolean {
    return this.view.getChild('lst_btn').selectedIndex === ListTab.WAR_ORDER;
  }

  /** Shows the daily tasks with their points and boxes, or the tasks of the war order. */
  refresh(): void {
    const { view } = this;
    const { showsWarOrder } = this;
    this.m_aryTaskData = dailyOrder(showsWarOrder ? warOrderTasks() : dailyTasks());
    view.setPage('c_empty', !this.m_aryTaskData.length);
    if (!showsWarOrder) this.points.draw();
    this.list.numItems = this.m_aryTaskData.length;
    const [todayTab, warOrderTab] = view.getChild('lst_btn').children;
    todayTab.showRedPoint(TaskLogic.isShowRedDot_Daily());
    warOrderTab.showRedPoint(TaskLogic.isShowRedDot_WarOrderTask());
    // The war order offers paid rewards, which some host pages do not allow.
    warOrderTab.visible = !SysGameConfig.NOSHOWPAYFLAG;
  }

  /** Draws a daily task or a task of the war order. */
  protected override draw(index: number, item: TaskItem): void {
    const task = this.m_aryTaskData[index];
    const { nStatus, temMission: row } = task;
    const type = Number(row.type);
    const isWarOrder = task.nType === WAR_ORDER_TASK;

    // The daily task for owners of the life card shows a hero.
    drawPicture(item, row, { isHero: !isWarOrder && type === LIFE_CARD });
    const isBuildingTask = isWarOrder && type === BUILDING_TYPE;
    // `times` may list several values for buildings. The last one is the number of buildings.
    const goal = isBuildingTask ? row.times.split(',').at(-1) : row.times;
    drawTexts(item, row.name, progressText(task), ComFunConfig.formate(row.desc, goal));
    drawRewards(item, row.rewards);

    // The button claims a reached task. For an open one, it leads to a panel where the player can do the task. Daily tasks
    // of the types `PAID_CARDS` need a purchased card for this.
    const needsPurchase = (isWarOrder ? PURCHASE_TYPES : PAID_CARDS).includes(type);
    drawButton(item, nStatus, needsPurchase ? RECHARGE_TEXT : Text.GO);
    const button = item.getChild('btn_ok');
    const leadsToPanel = !!row.pl_id;
    button.visible = nStatus !== OPEN || leadsToPanel;
    button.offAll(this);
    button.onClick(this, isWarOrder ? this.pressWarOrderTask : this.pressDailyTask, [task]);

    if (!isWarOrder) {
      this.animateClaimed(task, item);
      return;
    }
    // Claimed tasks of the war order stay in the list. Their rewards are animated once, after the player's claim.
    const isClaimed = nStatus !== OPEN && nStatus !== CLAIMABLE;
    if (isClaimed && this.claimedWarOrderTasks.delete(task.nID)) flyFromRow(item, row.rewards);
  }

  private pressDailyTask({ nID, nStatus, temMission }: TaskData): void {
    if (nStatus === CLAIMABLE) TaskLogic.sendReward({ type: TaskType.Daily, id: [nID] });
    else if (nStatus === OPEN) this.goToTask(temMission, DAILY_LEGION_TYPE);
  }

  private pressWarOrderTask({ nID, nStatus, temMission }: TaskData): void {
    const warOrder = ActivityLogic.inst.getDataByDefineID(WAR_ORDER);
    if (nStatus === CLAIMABLE && warOrder) {
      this.claimedWarOrderTasks.add(nID);
      sendGetReward(warOrder.activityId, nID);
      ManageBasis.DataStatistics.TaskUpload('战令任务', nID, TaskStatus.CLAIMED);
    } else if (nStatus === OPEN) this.goToTask(temMission, WAR_ORDER_LEGION_TYPE);
  }

  /** Opens the panel in which the task can be done. Tasks of type `legionType` need a legion. */
  private goToTask(row: TaskRow, legionType: number): void {
    const lacksLegion = Number(row.type) === legionType && !LegionData.isHaveLegion();
    if (lacksLegion) prompt(Text.MEMBERS_ONLY);
    else openTaskPanel(row, this);
  }
}

/** Shows the task's picture or, with `isHero`, the hero whose id is in the column `icon`. A tap describes the hero. */
function drawPicture(item: TaskItem, row: TaskRow, { isHero }: { isHero: boolean }): void {
  const card = item.getChild('com_hero');
  item.setPage('c_card', isHero);
  item.getChild('lod_icon').url = isHero ? '' : ResConfig.getTaskDailyIconUrl(row.icon);
  card.offAll(item);
  const hero = isHero ? TemplateReader.getTemplateById(TemplateReader.HERO, row.icon) : undefined;
  if (!hero) return;
  ComFunConfig.createHeroSpineAni(card.getChild('lod_hero'), null, hero.id);
  ComFunConfig.getzZICON(card.getChild('lod_quilty'), hero.potential);
  card.getChild('text_name').text = hero.name;
  card.onClick(item, () => openPanel(PanelManageIdx.HERO_SHARE, { id: hero.id, isMax: true }));
}
