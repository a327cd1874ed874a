import { ActivityLogic } from '../activity/ActivityLogic';
import { TaskStatus } from '../core/TaskStatus';
import { Text } from '../core/texts';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { GameConfig } from '../core/GameConfig';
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
import { RechargeLogic } from '../shop/RechargeLogic';
import { CLAIMABLE, OPEN, TaskData, type TaskRow } from './TaskData';
import type { TaskDlgData } from './TaskDlgData';
import { openTaskPanel } from './pageHelpers';
import { TaskListPage } from './TaskListPage';
import { PAID_CARDS, TaskLogic, WAR_ORDER } from './TaskLogic';
import { drawButton, drawRewards, drawTexts, flyFromRow, progressText, type TaskItem } from './taskRow';
import { dailyOrder } from './taskRules';
import { TaskType } from './TaskType';

const POINTS_TEXT = 108261;
const RECHARGE_TEXT = 110126;
const HERO_CARD = 24;
const WAR_ORDER_TASK = 999;
const PURCHASE_TYPES = [83, 84];
/** Type of war-order tasks whose text shows the last value of the column `times`. */
const LAST_VALUE_TYPE = 8;
/** Types of tasks that need a legion: the daily task, then the war-order task. */
const LEGION_TASK_TYPES = [18, 88];
const BOXES = ['com_box_0', 'com_box_1', 'com_box_2', 'com_box_3', 'com_box_4'] as const;

/**
 * The daily tasks with the reward boxes for their points, and the tasks of the war order (levels with free and paid
 * rewards).
 */
export class TaskDaily extends TaskListPage<'Task/TaskDaily'> {
  private readonly m_aryActive = TemplateReader.getTemplateArray(TemplateReader.MISSION_BOX).map(
    ({ condition }) => condition,
  );
  /** Ids of claimed war-order tasks whose rewards have not been animated yet. */
  private readonly claimed = new Set<number>();

  constructor() {
    super('Task/TaskDaily', TaskType.Daily);
    this.view.getChild('lst_btn').on('clickitem', this, () => {
      this.refresh();
      this.list.scrollToView(0);
    });
    BOXES.forEach((name, i) => {
      const box = this.view.getChild('com_activity').getChild(name);
      box.visible = i < this.m_aryActive.length;
      box.getChild('lod_bg_box').url = 'ui://Task/img_bg_box';
      box.getChild('title').text = String(this.m_aryActive[i] ?? '');
      box.getChild('btn_reward').onClick(this, () => this.pressBox(i));
    });
  }

  override onDisplay(record: TaskDlgData | null = null): boolean {
    super.onDisplay(record);
    this.view.getChild('lst_btn').selectedIndex = SysGameConfig.NOSHOWPAYFLAG ? 0 : Number(record?.tab2) || 0;
    this.showList();
    GameEventManager.on(GameEventType.TASK_UPDATE, this, this.refresh);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.refresh);
    return true;
  }

  private get isWarOrder(): boolean {
    return this.view.getChild('lst_btn').selectedIndex === 1;
  }

  refresh(): void {
    const { view } = this;
    this.m_aryTaskData = dailyOrder(this.isWarOrder ? warOrderTasks() : dailyTasks());
    view.setPage('c_empty', this.m_aryTaskData.length ? 0 : 1);
    if (!this.isWarOrder) this.drawPoints();
    this.list.numItems = this.m_aryTaskData.length;
    const [today, warOrder] = view.getChild('lst_btn').children;
    today.showRedPoint(TaskLogic.isShowRedDot_Daily());
    warOrder.showRedPoint(TaskLogic.isShowRedDot_WarOrderTask());
    warOrder.visible = !SysGameConfig.NOSHOWPAYFLAG;
  }

  private drawPoints(): void {
    const active = this.view.getChild('com_activity');
    const points = TaskLogic.m_nActiveNum;
    active.getChild('text_cur_point').text = TemplateReader.getLanguageById2(POINTS_TEXT, points);
    const bar = active.getChild('com_bar');
    bar.max = this.m_aryActive.at(-1) ?? 0;
    bar.value = Math.min(points, bar.max);
    this.m_aryActive.forEach((threshold, i) => {
      const box = BOXES[i] && active.getChild(BOXES[i]);
      box?.setPage('c_fun', TaskLogic.m_mapActiveReward.has(threshold) ? 2 : points >= threshold ? 1 : 0);
    });
  }

  private pressBox(index: number): void {
    const threshold = this.m_aryActive[index];
    if (TaskLogic.m_nActiveNum >= threshold && !TaskLogic.m_mapActiveReward.has(threshold)) {
      TaskLogic.sendActiveReward(threshold);
      return;
    }
    const BoxCom = this.view.getChild('com_activity').getChild(BOXES[index]).getChild('btn_reward');
    openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
      reward: TaskLogic.getActiveRewardInfo(threshold),
      ArrowState: 3,
      BoxCom,
    });
  }

  protected override draw(index: number, item: TaskItem): void {
    const task = this.m_aryTaskData[index];
    const { nType, nStatus, temMission: row } = task;
    const type = Number(row.type);
    const isWarOrder = nType === WAR_ORDER_TASK;
    drawPicture(item, row, !isWarOrder && type === HERO_CARD);
    const value = isWarOrder && type === LAST_VALUE_TYPE ? row.times.split(',').at(-1) : row.times;
    drawTexts(item, row.name, progressText(task), ComFunConfig.formate(row.desc, value));
    drawRewards(item, row.rewards);
    drawButton(item, nStatus, (isWarOrder ? PURCHASE_TYPES : PAID_CARDS).includes(type) ? RECHARGE_TEXT : undefined);
    const button = item.getChild('btn_ok');
    button.visible = nStatus !== OPEN || !!row.pl_id;
    button.offAll(this);
    button.onClick(this, this.press, [task]);
    if (!isWarOrder) this.animateClaimed(task, item);
    else if (nStatus !== OPEN && nStatus !== CLAIMABLE && this.claimed.delete(task.nID)) flyFromRow(item, row.rewards);
  }

  private press(task: TaskData): void {
    const { nType, nID, nStatus, temMission: row } = task;
    const isWarOrder = nType === WAR_ORDER_TASK;
    if (nStatus === CLAIMABLE && isWarOrder) {
      const activity = ActivityLogic.inst.getDataByDefineID(WAR_ORDER);
      if (!activity) return;
      this.claimed.add(nID);
      ActivityLogic.sendGetReward(activity.activityId, nID);
      ManageBasis.DataStatistics.TaskUpload('战令任务', nID, TaskStatus.CLAIMED);
    } else if (nStatus === CLAIMABLE) {
      TaskLogic.sendReward({ type: TaskType.Daily, id: [nID] });
    } else if (nStatus === OPEN) {
      if (Number(row.type) === LEGION_TASK_TYPES[Number(isWarOrder)] && !LegionData.isHaveLegion())
        prompt(Text.MEMBERS_ONLY);
      else openTaskPanel(row, this);
    }
  }
}

function dailyTasks(): TaskData[] {
  const ownsCard = RechargeLogic.isBuyZSK() || GameConfig.iosVerify;
  return TaskLogic.m_mapTask[TaskType.Daily].filter(
    (task) => task.isReached && (ownsCard || Number(task.temMission.type) !== HERO_CARD),
  );
}

function warOrderTasks(): TaskData[] {
  const activity = ActivityLogic.inst.getDataByDefineID(WAR_ORDER);
  const table = activity?.getTemplateName().split(',')[1];
  if (!table) return [];
  return TemplateReader.getTemplateArray(table).flatMap((row) => {
    const state = activity.mapItem.get(Number(row.id));
    if (!state || !FunctionManage.inst.IsOpenEx(row.openlv)) return [];
    return [
      Object.assign(new TaskData(WAR_ORDER_TASK), {
        nID: Number(row.id),
        nProgress: Number(state.proc),
        nTotalProgress: Number(state.totalproc),
        nStatus: state.status,
        temMission: row,
      }),
    ];
  });
}

/** Shows the task's picture or, for a hero card, the hero. */
function drawPicture(item: TaskItem, row: TaskRow, isHero: boolean): void {
  const card = item.getChild('com_hero');
  item.setPage('c_card', isHero);
  item.getChild('lod_icon').url = isHero ? '' : ResConfig.getTaskDailyIconUrl(row.icon);
  card.offAll(item);
  const hero = isHero ? TemplateReader.getTemplateById(TemplateReader.HERO, row.icon) : undefined;
  if (!hero) return;
  ComFunConfig.createHeroSpineAni(card.getChild('lod_hero'), null, hero.id);
  ComFunConfig.getzZICON(card.getChild('lod_quilty'), hero.potential);
  card.getChild('text_name').text = hero.name;
  card.onClick(item, () => openPanel(PanelManageIdx.HERO_SHARE, { id: hero.id, shareType: 1, isMax: true }));
}
