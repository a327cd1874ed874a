import { sendGetReward } from './claims';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED, WAITING } from './ActivityItemInfo';
import { drawGoalCard } from './offerCard';
import type { PayingDays } from './payingDays';
import { isStart } from './runningActivities';
import type { WayOn } from './stateButton';

const ALL_DONE_TEXT = 110161;

/**
 * Draws the goal and the reward of the current day. `missingText` says how much must still be paid. Until the goal is
 * reached, the button leads to the payment.
 */
export function drawToday(
  card: UiOf<'Activity/goal_card'>,
  { activityId }: ActivityInfo,
  { today, nowDay, isOver }: PayingDays,
  missingText: string,
  { title: payTitle, go: goToPayment }: WayOn,
  reachedText: TextId = Text.TODAY_REACHED,
): void {
  if (!today) return;
  const { id, row, status } = today;
  const isRunning = isStart(activityId);
  const progressText = () => {
    if (isOver) return TemplateReader.getLanguageById(ALL_DONE_TEXT);
    if (status !== WAITING) return TemplateReader.getLanguageById(reachedText);
    // Payments before the activity begins do not count.
    return isRunning ? missingText : '';
  };
  const goal = {
    title: `${TemplateReader.getLanguageById2(Text.DAY, nowDay)}: ${String(row.target)}`,
    progress: progressText(),
    rewards: String(row.rewards),
    status: isOver ? CLAIMED : status,
  };
  const claim = () => sendGetReward(activityId, id);
  drawGoalCard(card, goal, { title: payTitle, go: isRunning ? goToPayment : null }, claim);
}
