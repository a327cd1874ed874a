import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED, WAITING } from './ActivityItemInfo';
import { ActivityLogic } from './ActivityLogic';
import { drawGoalCard } from './offerCard';
import type { PayingDays } from './payingDays';
import { isStart } from './runningActivities';
import type { WayOn } from './stateButton';

const ALL_DONE_TEXT = 110161;

/**
 * Draws the goal and the reward of the current day. `missing` is a text with the amount that must still be paid. This
 * text is hidden until the activity begins, because earlier payments do not count.
 */
export function drawToday(
  card: UiOf<'Activity/goal_card'>,
  { activityId }: ActivityInfo,
  { today, nowDay, isOver }: PayingDays,
  missing: string,
  { title, go }: WayOn,
  reachedText: TextId = Text.TODAY_REACHED,
): void {
  if (!today) return;
  const { id, row } = today;
  const status = isOver ? CLAIMED : today.status;
  const isRunning = isStart(activityId);
  const textBefore = isRunning ? missing : '';
  const textAfter = TemplateReader.getLanguageById(isOver ? ALL_DONE_TEXT : reachedText);
  const hasPaid = status !== WAITING;
  const goal = {
    title: `${TemplateReader.getLanguageById2(Text.DAY, nowDay)}: ${String(row.target)}`,
    progress: hasPaid ? textAfter : textBefore,
    rewards: String(row.rewards),
    status,
  };
  const claim = () => ActivityLogic.sendGetReward(activityId, id);
  drawGoalCard(card, goal, { title, go: isRunning ? go : null }, claim);
}
