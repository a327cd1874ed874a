/*
 * Maps each tab of the legion's window to a check that joins the red dots of the features behind
 * it. The checks are functions, so the data is read at each call.
 */
import { ManageBasis } from '../core/ManageBasis';
import { LegionBossData } from './LegionBossData';
import { LegionData, LegionUpgrade } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { LegionTab } from './legionPages';
import { AchievementOf } from '../tasks/TaskData';

/** Whether a tab of the legion's window has a red dot. */
export const hasTabNews: Record<LegionTab, () => boolean> = {
  // The last call yields an upgrade state, not a boolean, hence the comparison.
  [LegionTab.AFFAIRS]: () =>
    LegionData.isHelpShowRedDot() ||
    LegionData.isGiftShowRedDot() ||
    LegionData.isLegionUpExpMullDot() !== LegionUpgrade.NOT_YET,
  [LegionTab.MAP]: () => LegionLogic.isHarvestShowRedDot(),
  [LegionTab.MEMBERS]: () => LegionData.isApplyListShowRedDot() || LegionData.isMemberShowRedDot(),
  [LegionTab.TASKS]: () =>
    LegionBossData.IsShowRedPoint() ||
    LegionData.isTaskRaceShowRedDot() ||
    LegionData.isMissionShowRedDot() ||
    ManageBasis.TaskLogic.isShowRedDot_Achievement(AchievementOf.LEGION),
  [LegionTab.SKILLS]: () => LegionData.isSkillShowRedDot(),
  // The record type demands an entry for each tab, even without news.
  [LegionTab.BARRACKS]: () => false,
};
