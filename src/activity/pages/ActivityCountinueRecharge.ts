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
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import { drawDayBoxes } from '../offerCard';
import { payingDays } from '../payingDays';
import { drawClaimable } from '../rewardTrack';
import { drawToday } from '../todayCard';

/**
 * Value of the progress bar in percent, by the number of days reached. The values match the positions of the reward
 * boxes.
 */
const BAR = [0, 14, 30, 60, 100];

/** Rewards for paying on several days in a row: one for each day, boxes on the way, and a prize at the end. */
export class ActivityCountinueRecharge extends ActivityPage<'Activity/PayContinuity'> {
  protected override readonly background = 'throne';
  protected override readonly hero = 1012;

  constructor() {
    super('Activity/PayContinuity', [GameEventType.RECHARGE_UPDATA]);
  }

  refresh(activity: ActivityInfo): void {
    const days = payingDays(activity);
    const { today, nowDay, phasetarget } = days;
    const prize = phasetarget.at(-1);
    if (!prize) return;
    const claim = (id: number) => ActivityLogic.sendGetReward(activity.activityId, id);
    const total = Number(prize.row.target);
    const isOver = days.isOver || nowDay > total;
    const reached = isOver ? total : today && today.status !== WAITING ? nowDay : nowDay - 1;
    const missing = TemplateReader.getLanguageById2(Text.RECHARGE_MORE, today ? (today.goal - today.count) / 10 : 0);
    drawToday(this.view.getChild('com_goal'), activity, { ...days, isOver }, missing, {
      title: TemplateReader.getLanguageById(Text.RECHARGE),
      go: () => void openPanel(PanelManageIdx.RECHARGE_DLG),
    });
    const part = this.view.getChild('com_days');
    part.getChild('text_day2').text = ComFunConfig.frameAbridgeColorCurrAndNeed(reached, total);
    const bar = part.getChild('bar');
    [bar.max, bar.value] = [100, BAR[reached] ?? 100];
    const boxes = phasetarget.slice(0, -1);
    drawDayBoxes(
      part.getChild('lst_box'),
      boxes.map(({ row, status }) => ({
        title: TemplateReader.getLanguageById2(Text.DAY, Number(row.target)),
        rewards: String(row.rewards),
        status,
      })),
      (index) => claim(boxes[index].id),
    );
    const FinialTarget = splitList(prize.row.rewards as string);
    const list = part.getChild('lst_rewards_seven');
    list.itemRenderer = (index: number, slot: UiComponent) =>
      drawClaimable(slot, FinialTarget[index], prize.status, () => claim(prize.id));
    list.numItems = FinialTarget.length;
  }
}
