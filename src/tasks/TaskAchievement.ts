import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { timer } from '../engine/Timers';
import { CLAIMABLE, OPEN, type TaskData, AchievementOf } from './TaskData';
import type { TaskDlgData } from './TaskDlgData';
import { openTaskPanel } from './pageHelpers';
import { TaskListPage } from './TaskListPage';
import { isOfClass, TaskLogic } from './TaskLogic';
import { drawButton, drawRewards, drawTexts, progressText, type TaskItem } from './taskRow';
import { achievementOrder } from './taskRules';
import { TaskType } from './TaskType';

/** Several updates within these milliseconds redraw the list only once. */
const UPDATE_DELAY_MS = 100;

/** Page with the player's own achievements or those for his legion. */
export class TaskAchievement extends TaskListPage<'Task/TaskAchievement'> {
  constructor(private readonly kind = AchievementOf.PLAYER) {
    super('Task/TaskAchievement', TaskType.Achievement);
  }

  override onDisplay(record: TaskDlgData | null = null): boolean {
    super.onDisplay(record);
    this.showList();
    GameEventManager.on(GameEventType.TASK_UPDATE, this, () => timer.once(UPDATE_DELAY_MS, this, this.refresh));
    return true;
  }

  /** Shows the achievements that the player has unlocked. */
  refresh(): void {
    const achievements = TaskLogic.m_mapTask[TaskType.Achievement].filter(
      (achievement) => achievement.isReached && isOfClass(achievement.temMission, this.kind),
    );
    this.m_aryTaskData = achievementOrder(achievements);
    this.view.setPage('c_empty', !this.m_aryTaskData.length);
    this.list.numItems = this.m_aryTaskData.length;
  }

  /** Draws an achievement with its progress, its rewards and its buttons. */
  protected override draw(index: number, item: TaskItem): void {
    const achievement = this.m_aryTaskData[index];
    const { nStatus, aryBindIds: claimedTogether, temMission: row } = achievement;
    const hasReachedSeveral = claimedTogether.length > 1 && nStatus === CLAIMABLE;
    // Shows the button "Claim all".
    item.setPage('cState', hasReachedSeveral);
    const isForLegion = this.kind === AchievementOf.LEGION;
    item.getChild('lod_icon').url = isForLegion
      ? ResConfig.getLegionAchievementIconUrl(row.icon)
      : ResConfig.getTaskAchievementIconUrl(row.icon);
    drawTexts(item, row.name, progressText(achievement), row.desc);
    drawRewards(item, row.rewards);
    this.drawButtons(achievement, item);
    this.animateClaimed(achievement, item);
  }

  /** Draws the button that claims the achievement or leads to it, and the button "Claim all". */
  private drawButtons(achievement: TaskData, item: TaskItem): void {
    const { nStatus, temMission: row } = achievement;
    drawButton(item, nStatus);
    const claimButton = item.getChild('btn_ok');
    const claimAllButton = item.getChild('btn_receive');
    const leadsToPanel = !!row.pl_id;
    claimButton.visible = nStatus !== OPEN || leadsToPanel;
    claimAllButton.showRedPoint(nStatus === CLAIMABLE);
    claimButton.offAll(this);
    claimButton.onClick(this, this.claimOrGo, [achievement]);
    claimAllButton.offAll(this);
    claimAllButton.onClick(this, this.claimAll, [achievement]);
  }

  private claimOrGo({ nID, nStatus, temMission }: TaskData): void {
    if (nStatus === OPEN) openTaskPanel(temMission, this);
    else if (nStatus === CLAIMABLE) TaskLogic.sendReward({ type: TaskType.Achievement, id: [nID] });
  }

  /**
   * Claims all of the player's own achievements that can be claimed. For the legion, claims only the achievement of the
   * tapped row and its `aryBindIds`.
   */
  private claimAll(tapped: TaskData): void {
    // The list is redrawn a moment after a claim. Until then, the button of a claimed row is still visible.
    if (tapped.nStatus !== CLAIMABLE) return;
    const isForLegion = this.kind === AchievementOf.LEGION;
    const claimed = isForLegion ? [tapped] : this.m_aryTaskData.filter(({ nStatus }) => nStatus === CLAIMABLE);
    TaskLogic.sendReward({ type: TaskType.Achievement, id: claimed.map(({ nID }) => nID), isAll: true });
  }
}
