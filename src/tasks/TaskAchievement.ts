import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { timer } from '../engine/Timers';
import { CLAIMABLE, OPEN, type TaskData } from './TaskData';
import type { TaskDlgData } from './TaskDlgData';
import { openTaskPanel } from './pageHelpers';
import { TaskListPage } from './TaskListPage';
import { isOfClass, TaskLogic } from './TaskLogic';
import { drawButton, drawRewards, drawTexts, progressText, type TaskItem } from './taskRow';
import { achievementOrder } from './taskRules';
import { TaskType } from './TaskType';

const OWN_ACHIEVEMENTS = 1;
const UPDATE_DELAY_MS = 100;

/** The player's own achievements or, with `ofClass` 0, those for his legion. */
export class TaskAchievement extends TaskListPage<'Task/TaskAchievement'> {
  constructor(private readonly ofClass = OWN_ACHIEVEMENTS) {
    super('Task/TaskAchievement', TaskType.Achievement);
  }

  override onDisplay(record: TaskDlgData | null = null): boolean {
    super.onDisplay(record);
    this.showList();
    GameEventManager.on(GameEventType.TASK_UPDATE, this, () => timer.once(UPDATE_DELAY_MS, this, this.refresh));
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
    item.setPage('cState', task.aryBindIds.length > 1 && nStatus === CLAIMABLE);
    item.getChild('lod_icon').url = this.ofClass
      ? ResConfig.getTaskAchievementIconUrl(row.icon)
      : ResConfig.getLegionAchievementIconUrl(row.icon);
    drawTexts(item, row.name, progressText(task), row.desc);
    drawRewards(item, row.rewards);
    drawButton(item, nStatus);
    const claimButton = item.getChild('btn_ok');
    const claimAllButton = item.getChild('btn_receive');
    claimButton.visible = nStatus !== OPEN || !!row.pl_id;
    claimAllButton.showRedPoint(nStatus === CLAIMABLE);
    for (const button of [claimButton, claimAllButton]) {
      button.offAll(this);
      button.onClick(this, this.press, [task, button === claimAllButton]);
    }
    this.animateClaimed(task, item);
  }

  private press(task: TaskData, isAll: boolean): void {
    if (task.nStatus === OPEN) {
      openTaskPanel(task.temMission, this);
    } else if (task.nStatus === CLAIMABLE) {
      // With `isAll`, claims all of the player's own achievements that can be claimed. For the legion, claims only this
      // achievement and its `aryBindIds`.
      const id =
        isAll && this.ofClass === OWN_ACHIEVEMENTS
          ? this.m_aryTaskData.filter(({ nStatus }) => nStatus === CLAIMABLE).map(({ nID }) => nID)
          : [task.nID];
      TaskLogic.sendReward({ type: TaskType.Achievement, id, isAll });
    }
  }
}
