import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import { drawDayBoxes, drawGoalCard } from '../offerCard';
import { payingDays } from '../payingDays';
import type { RowState } from '../rowStates';
import { drawClaimable } from '../rewardTrack';

/** By days reached, in hundredths; the boxes stand there. */
const BAR = [0, 14, 30, 60, 100];

/** Who pays on several days in a row gets a reward for each day, boxes on the way, and a prize at the end. */
export class ActivityCountinueRecharge extends ActivityPage<'Activity/PayContinuity'> {
  protected override readonly place = 'throne';
  protected override readonly hero = 1012;

  constructor() {
    super('Activity/PayContinuity', [GameEventType.RECHARGE_UPDATA]);
  }

  refresh(activity: ActivityInfo): void {
    const { today, nowDay, phasetarget } = payingDays(activity);
    const prize = phasetarget.at(-1);
    if (!prize) return;
    const claim = (id: number) => ActivityLogic.sendGetReward(activity.activityId, id);
    const total = Number(prize.row.target);
    const isOver = nowDay > total;
    const reached = isOver ? total : today && today.status !== WAITING ? nowDay : nowDay - 1;
    if (today) this.RewardDay(nowDay, isOver ? { ...today, status: CLAIMED } : today);
    const days = this.view.getChild('com_days');
    days.getChild('text_day2').text = ComFunConfig.frameAbridgeColorCurrAndNeed(reached, total);
    const bar = days.getChild('bar');
    [bar.max, bar.value] = [100, BAR[reached] ?? 100];
    const boxes = phasetarget.slice(0, -1);
    drawDayBoxes(
      days.getChild('lst_box'),
      boxes.map(({ row, status }) => ({
        title: TemplateReader.getLanguageById2(Text.DAY, Number(row.target)),
        rewards: String(row.rewards),
        status,
      })),
      (index) => claim(boxes[index].id),
    );
    const FinialTarget = splitList(prize.row.rewards as string);
    const list = days.getChild('lst_rewards_seven');
    list.itemRenderer = (index: number, slot: UiComponent) =>
      drawClaimable(slot, FinialTarget[index], prize.status, () => claim(prize.id));
    list.numItems = FinialTarget.length;
  }

  private RewardDay(day: number, { id, row, status, count, goal }: RowState): void {
    drawGoalCard(
      this.view.getChild('com_goal'),
      {
        title: `${TemplateReader.getLanguageById2(Text.DAY, day)}: ${String(row.target)}`,
        progress:
          status === WAITING
            ? TemplateReader.getLanguageById2(Text.RECHARGE_MORE, (goal - count) / 10)
            : TemplateReader.getLanguageById(Text.TODAY_REACHED),
        rewards: String(row.rewards),
        status,
      },
      { title: TemplateReader.getLanguageById(Text.RECHARGE), go: () => void openPanel(PanelManageIdx.RECHARGE_DLG) },
      () => ActivityLogic.sendGetReward(this.binding.m_activityId, id),
    );
  }
}
