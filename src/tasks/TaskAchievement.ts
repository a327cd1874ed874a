import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { timer } from '../engine/Timers';
import { CLAIMABLE, OPEN, type TaskData } from './TaskData';
import type { TaskDlgData } from './TaskDlgData';
import { follow } from './pageHelpers';
import { TaskListPage } from './TaskListPage';
import { isOfClass, TaskLogic } from './TaskLogic';
import { drawButton, drawRewards, drawTexts, progressText, type TaskItem } from './taskRow';
import { achievementOrder } from './taskRules';
import { TaskType } from './TaskType';

const OWN = 1;
const BURST = 100;

/** What the player has achieved for good, for himself or, with 0, for his legion. */
export class TaskAchievement extends TaskListPage<'Task/TaskAchievement'> {
  constructor(private readonly ofClass = OWN) {
    super('Task/TaskAchievement', TaskType.Achievement);
  }

  override onDisplay(record: TaskDlgData | null = null): boolean {
    super.onDisplay(record);
    this.start();
    GameEventManager.on(GameEventType.TASK_UPDATE, this, () => timer.once(BURST, this, this.refresh));
    return true;
  }

  refresh(): void {
    this.m_aryTaskData = achievementOrder(
      TaskLogic.m_mapTask[TaskType.Achievement].filter(
        (task) => task.isReached && isOfClass(task.temMission, this.ofClass),
      ),
    );
    this.view.setPage('c_empty', this.m_aryTaskData.length ? 0 : 1);
    this.list.numItems = this.m_aryTaskData.length;
  }

  protected override draw(index: number, item: TaskItem): void {
    const task = this.m_aryTaskData[index];
    const { nStatus, temMission: row } = task;
    item.setPage('cState', task.aryBindIds.length > 1 && nStatus === CLAIMABLE ? 1 : 0);
    item.getChild('lod_icon').url = this.ofClass
      ? ResConfig.getTaskAchievementIconUrl(row.icon)
      : ResConfig.getLegionAchievementIconUrl(row.icon);
    drawTexts(item, row.name, progressText(task), row.desc);
    drawRewards(item, row.rewards);
    drawButton(item, nStatus);
    const one = item.getChild('btn_ok');
    const all = item.getChild('btn_receive');
    one.visible = nStatus !== OPEN || !!row.pl_id;
    all.showRedPoint(nStatus === CLAIMABLE);
    for (const button of [one, all]) {
      button.offAll(this);
      button.onClick(this, this.press, [task, button === all]);
    }
    this.sendOff(task, item);
  }

  private press(task: TaskData, isAll: boolean): void {
    if (task.nStatus === OPEN) {
      follow(task.temMission, this);
    } else if (task.nStatus === CLAIMABLE) {
      // A legion's are claimed one by one, each with what it replaces.
      const id =
        isAll && this.ofClass === OWN
          ? this.m_aryTaskData.filter(({ nStatus }) => nStatus === CLAIMABLE).map(({ nID }) => nID)
          : [task.nID];
      TaskLogic.sendReward({ type: TaskType.Achievement, id, isAll });
    }
  }
}
