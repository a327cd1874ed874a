import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TimeUtil } from '../core/TimeUtil';
import { timer } from '../engine/Timers';
import type { UiList } from '../engine/ui/UiList';
import { CLAIMABLE, TAKEN, type TaskData } from './TaskData';
import { TaskLogic } from './TaskLogic';
import { onLevel } from './pageHelpers';
import { Page } from '../ui/framework/Page';
import { flyFromRow, type TaskItem } from './taskRow';

/** Seconds that a taken task is left to be seen. */
const SHOWN_FOR = 0.5;

/** A page over the player's list of one kind. Claimed tasks let their rewards fly and leave. */
export abstract class TaskListPage<K extends 'Task/TaskDaily' | 'Task/TaskAchievement'> extends Page<K> {
  m_aryTaskData: TaskData[] = [];
  protected readonly list: UiList;

  constructor(
    component: K,
    private readonly kind: number,
  ) {
    super(component);
    this.list = this.view.findChild('lst_content') as UiList;
    this.list.setVirtual();
    this.list.setRenderer(this, this.draw);
  }

  protected abstract draw(index: number, item: TaskItem): void;
  abstract refresh(): void;

  protected start(): void {
    this.refresh();
    if (this.m_aryTaskData.some(({ nStatus }) => nStatus === CLAIMABLE)) this.list.scrollToView(0);
    onLevel(this, this.refresh);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.dropShown);
  }

  /** The first time that a claimed task is seen its rewards fly away, and then it goes too. */
  protected sendOff(task: TaskData, item: TaskItem): void {
    if (task.nStatus !== TAKEN || task.nShowRewdrdTime) return;
    task.nShowRewdrdTime = TimeUtil.curStimeStamp;
    flyFromRow(item, task.temMission.rewards);
    timer.frameOnce(1, this, this.dropTaken);
  }

  private dropTaken(): void {
    this.drop((task) => task.nStatus === TAKEN && task.nShowRewdrdTime > 0);
  }

  /** Those that came here as taken from another page. */
  private dropShown(): void {
    this.drop((task) => task.nShowRewdrdTime > 0 && TimeUtil.curStimeStamp - task.nShowRewdrdTime > SHOWN_FOR);
  }

  private drop(isGone: (task: TaskData) => boolean): void {
    const gone = this.m_aryTaskData.filter((task) => task.nType === this.kind && isGone(task));
    for (const { nID } of gone) TaskLogic.removeTask(this.kind, nID);
    if (gone.length) this.refresh();
  }

  override onHide(): void {
    super.onHide();
    this.list.numItems = 0;
  }
}
