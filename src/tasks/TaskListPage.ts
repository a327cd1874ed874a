import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TimeUtil } from '../core/TimeUtil';
import { timer } from '../engine/Timers';
import type { UiList } from '../engine/ui/UiList';
import { CLAIMABLE, TAKEN, type TaskData } from './TaskData';
import { TaskLogic } from './TaskLogic';
import { onLevelChange } from './pageHelpers';
import { Page } from '../ui/framework/Page';
import { TaskType } from './TaskType';
import { flyFromRow, type TaskItem } from './taskRow';

/** Seconds for which a claimed task stays visible. */
const SHOWN_SECONDS = 0.5;

/**
 * Page with the player's tasks of one kind. When a task has been claimed, its rewards are animated and the task is
 * removed from the list.
 */
export abstract class TaskListPage<K extends 'Task/TaskDaily' | 'Task/TaskAchievement'> extends Page<K> {
  m_aryTaskData: TaskData[] = [];
  protected readonly list: UiList;

  constructor(
    component: K,
    private readonly taskType: TaskType,
  ) {
    super(component);
    this.list = this.view.findChild('lst_content') as UiList;
    this.list.setVirtual();
    this.list.setRenderer(this, this.draw);
  }

  protected abstract draw(index: number, item: TaskItem): void;
  abstract refresh(): void;

  /** Shows the tasks. If one can be claimed, the list begins with it. */
  protected showList(): void {
    this.refresh();
    const hasClaimable = this.m_aryTaskData.some(({ nStatus }) => nStatus === CLAIMABLE);
    if (hasClaimable) this.list.scrollToView(0);
    onLevelChange(this, this.refresh);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.removeShown);
  }

  /** When a claimed task is drawn for the first time, animates its rewards and removes the task in the next frame. */
  protected animateClaimed(task: TaskData, item: TaskItem): void {
    const wasAnimated = task.nShowRewdrdTime > 0;
    if (task.nStatus !== TAKEN || wasAnimated) return;
    task.nShowRewdrdTime = TimeUtil.curStimeStamp;
    flyFromRow(item, task.temMission.rewards);
    timer.frameOnce(1, this, this.removeTaken);
  }

  private removeTaken(): void {
    this.removeTasks((task) => task.nStatus === TAKEN && task.nShowRewdrdTime > 0);
  }

  /** Removes claimed tasks that were already shown as claimed, for example on another page. */
  private removeShown(): void {
    this.removeTasks(
      (task) => task.nShowRewdrdTime > 0 && TimeUtil.curStimeStamp - task.nShowRewdrdTime > SHOWN_SECONDS,
    );
  }

  private removeTasks(isOver: (task: TaskData) => boolean): void {
    // The list may contain war-order tasks, which `TaskLogic` does not keep.
    const removedTasks = this.m_aryTaskData.filter((task) => task.nType === this.taskType && isOver(task));
    for (const { nID } of removedTasks) TaskLogic.removeTask(this.taskType, nID);
    if (removedTasks.length) this.refresh();
  }

  override onHide(): void {
    super.onHide();
    this.list.numItems = 0;
  }
}
