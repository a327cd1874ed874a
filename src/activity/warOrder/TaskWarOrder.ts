/*
 * Ties the shared war order board to the season that the player currently holds. `onDisplay`
 * subscribes to activity updates and opens the season through the binding, which works with
 * `refresh` and `tick` to draw the board. `onHide` ends both the subscription and the binding.
 */
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { TaskDlgData } from '../../tasks/TaskDlgData';
import { Page } from '../../ui/framework/Page';
import { ActivityBinding, type ActivityView } from '../ActivityBinding';
import type { ActivityInfo } from '../ActivityInfo';
import { getDataByDefineID } from '../heldActivities';
import { WarOrderBoard, WarOrderPart } from './WarOrderBoard';
import { TASKS_ORDER } from './warOrderRules';

/** Page of the task window that shows a war order (levels with free and paid rewards). */
export class TaskWarOrder extends Page<'WarOrder/TaskWarOrder'> implements ActivityView {
  private readonly binding = new ActivityBinding(this);
  private readonly board: WarOrderBoard;

  constructor() {
    super('WarOrder/TaskWarOrder');
    const openTasks = () => void openPanel(PanelManageIdx.TASK_DLG, { taskType: 0, tab2: 1 });
    this.board = new WarOrderBoard(this.view, this.binding, openTasks);
  }

  override onDisplay(record: TaskDlgData | null = null): boolean {
    super.onDisplay(null);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.followSeason);
    return this.openSeason(Number(record?.tab2) === 1 ? WarOrderPart.OFFERS : WarOrderPart.LEVELS);
  }

  private openSeason(part: WarOrderPart): boolean {
    // Must come before the binding opens: with the progress of an earlier season still stored, the
    // next refresh would show the difference as news.
    this.board.reset(part);
    // With no such war order held, the id is 0. The result of `open` sets the page's visibility
    // and is also what `onDisplay` returns.
    return (this.view.visible = this.binding.open(getDataByDefineID(TASKS_ORDER)?.activityId ?? 0));
  }

  /**
   * Each season of the war order is a new activity with its own id, so the page must be opened again for the new
   * activity.
   */
  private followSeason(): void {
    const season = getDataByDefineID(TASKS_ORDER);
    // Updates within the same season are skipped, because opening it again would throw the player
    // back to the levels tab.
    if (season && season.activityId !== this.binding.m_activityId) this.openSeason(WarOrderPart.LEVELS);
  }

  override onHide(): void {
    super.onHide();
    GameEventManager.offAllCaller(this);
    this.binding.close();
  }

  protected override belongingsChanged(): void {
    this.binding.refreshView();
  }

  leave(): void {
    this.view.visible = false;
  }

  refresh(activity: ActivityInfo): void {
    this.board.refresh(activity);
  }

  tick(activity: ActivityInfo): void {
    this.board.tick(activity);
  }
}
