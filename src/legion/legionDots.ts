/*
 * Combines the separate checks of the legion's features into one answer, and offers an event that
 * tells listeners to refresh the dots of the tasks.
 */
import { GameEventManager } from '../core/GameEventManager';
import { ManageBasis } from '../core/ManageBasis';
import { isTFShowRedDot } from './crusades';
import { LegionBossData } from './LegionBossData';
import { LegionData, LegionUpgrade } from './LegionData';
import { AchievementOf } from '../tasks/TaskData';
import { isHarvestShowRedDot } from './levies';
import { GameEventType } from '../core/GameEventType';

/** Whether anything in the legion's window needs the player's attention. */
export function isShowRedDot(): boolean {
  // The checks run in this order and stop at the first true one, so none may be relied on for side
  // effects. The last compares a state: any value except `NOT_YET` counts.
  return (
    LegionData.isHelpShowRedDot() ||
    LegionData.isApplyListShowRedDot() ||
    LegionBossData.IsShowRedPoint() ||
    LegionData.isSkillShowRedDot() ||
    LegionData.isTaskRaceShowRedDot() ||
    isHarvestShowRedDot() ||
    LegionData.isMemberShowRedDot() ||
    LegionData.isMissionShowRedDot() ||
    ManageBasis.TaskLogic.isShowRedDot_Achievement(AchievementOf.LEGION) ||
    isTFShowRedDot() ||
    LegionData.isLegionUpExpMullDot() !== LegionUpgrade.NOT_YET
  );
}

/** Updates the red dots of the tasks in the legion's window. */
export function updateTaskRedp(): void {
  GameEventManager.event(GameEventType.LEGION_TASK_UPDATE);
}
