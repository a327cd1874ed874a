import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import { drawDayBoxes } from '../offerCard';
import { type PayingDays, payingDays } from '../payingDays';
import { drawClaimable } from '../rewardTrack';
import type { RowState } from '../rowStates';
import { drawToday } from '../todayCard';

/**
 * Value of the progress bar in percent, by the number of days reached. The values match the positions of the reward
 * boxes.
 */
const BAR_VALUES = [0, 14, 30, 60, 100];
/** The server sends the amounts of this activity in tenths of the currency unit. */
const TENTHS_PER_UNIT = 10;

/** On how many days the player has paid enough. A new day is only counted when the previous one is paid. */
function daysPaidOf({ today: goalOfDay, nowDay: currentDay }: PayingDays): number {
  const hasPaidToday = !!goalOfDay && goalOfDay.status !== WAITING;
  return hasPaidToday ? currentDay : currentDay - 1;
}

/** Rewards for paying on several days in a row: one for each day, boxes on the way, and a prize at the end. */
export class ActivityCountinueRecharge extends ActivityPage<'Activity/PayContinuity'> {
  protected override readonly background = 'throne';
  protected override readonly hero = 1012;

  constructor() {
    super('Activity/PayContinuity', [GameEventType.RECHARGE_UPDATA]);
  }

  /** Draws today's goal, the reward boxes on the way, and the prize at the end. */
  refresh(activity: ActivityInfo): void {
    const days = payingDays(activity);
    const { phasetarget: prizes } = days;
    const finalPrize = prizes.at(-1);
    if (!finalPrize) return;
    // The final prize is for the last day.
    const totalDays = Number(finalPrize.row.target);
    const isOver = days.isOver || days.nowDay > totalDays;
    this.drawGoal(activity, { ...days, isOver });
    this.drawProgress(isOver ? totalDays : daysPaidOf(days), totalDays);
    this.drawPrizes(activity, prizes.slice(0, -1), finalPrize);
  }

  /** Draws the amount that the player must pay today, with a button that leads to the recharge window. */
  private drawGoal(activity: ActivityInfo, days: PayingDays): void {
    const { today: goalOfDay } = days;
    const missingAmount = goalOfDay ? (goalOfDay.goal - goalOfDay.count) / TENTHS_PER_UNIT : 0;
    const missingText = TemplateReader.getLanguageById2(Text.RECHARGE_MORE, missingAmount);
    drawToday(this.view.getChild('com_goal'), activity, days, missingText, {
      title: TemplateReader.getLanguageById(Text.RECHARGE),
      go: () => void openPanel(PanelManageIdx.RECHARGE_DLG),
    });
  }

  /** Shows on how many days the player has paid, as text and as a bar below the reward boxes. */
  private drawProgress(daysPaid: number, totalDays: number): void {
    const area = this.view.getChild('com_days');
    area.getChild('text_day2').text = ComFunConfig.frameAbridgeColorCurrAndNeed(daysPaid, totalDays);
    const bar = area.getChild('bar');
    bar.max = 100;
    // The reward boxes are not at equal distances, so each number of days has its own value.
    bar.value = BAR_VALUES[daysPaid] ?? 100;
  }

  /** Draws a reward box for each of certain numbers of days, and the prize for the last day. */
  private drawPrizes({ activityId }: ActivityInfo, boxes: readonly RowState[], finalPrize: RowState): void {
    const area = this.view.getChild('com_days');
    const claim = (id: number) => sendGetReward(activityId, id);
    drawDayBoxes(
      area.getChild('lst_box'),
      boxes.map(({ row, status }) => ({
        title: TemplateReader.getLanguageById2(Text.DAY, Number(row.target)),
        rewards: String(row.rewards),
        status,
      })),
      (index) => claim(boxes[index].id),
    );
    const finalRewards = splitList(finalPrize.row.rewards as string);
    const list = area.getChild('lst_rewards_seven');
    list.itemRenderer = (index: number, slot: UiComponent) =>
      drawClaimable(slot, finalRewards[index], finalPrize.status, () => claim(finalPrize.id));
    list.numItems = finalRewards.length;
  }
}
