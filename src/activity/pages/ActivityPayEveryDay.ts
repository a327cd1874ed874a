import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import { ActivityPayEveryDayLogic } from '../ActivityPayEveryDayLogic';
import { drawDayBox, drawDayBoxes } from '../offerCard';
import { byPrize, payingDays, type PayingDays } from '../payingDays';
import type { RowState } from '../rowStates';
import { isStart } from '../runningActivities';
import { toRecharge } from '../targetRow';
import { drawToday } from '../todayCard';

const TODAY_OF_TEXT = 108545;
const COLOUR_GOLD_TODAY_OF_TEXT = 108546;
const COLOUR_GOLD_MORE_TEXT = 108547;
const COLOUR_GOLD_REACHED_TEXT = 110160;

/** A reward for a small payment every day, and a prize for paying on all days. */
export class ActivityPayEveryDay extends ActivityPage<'Activity/PayEveryday'> {
  protected override readonly background = 'courtyard';
  protected override readonly hero: number = 3005;

  constructor() {
    super('Activity/PayEveryday', [GameEventType.RECHARGE_UPDATA]);
  }

  /** Draws today's goal, the rewards of all days, the prize for paying on all of them, and today's free box. */
  refresh(activity: ActivityInfo): void {
    const days = payingDays(activity, byPrize);
    const { today, phasetarget: prizes, isOver: isPrizeReceived } = days;
    const [prizeForAllDays] = prizes;
    if (!today || !prizeForAllDays) return;
    this.drawGoal(activity, days, today);
    this.drawDays(activity, days, today);
    const [firstItem] = splitList(prizeForAllDays.row.rewards as string);
    ComSlot.setComSlot(this.view.getChild('com_days').getChild('comslot_gift'), firstItem).setReceive(isPrizeReceived);
    this.drawFreeBox(activity);
  }

  /** Draws the box that the player can claim once a day without a payment. */
  private drawFreeBox(activity: ActivityInfo): void {
    const freeStatus = ActivityPayEveryDayLogic.isFreeTaken(activity) ? CLAIMED : CLAIMABLE;
    drawDayBox(
      this.view.getChild('btn_free'),
      {
        title: TemplateReader.getLanguageById(Text.FREE),
        rewards: '',
        status: isStart(activity.activityId) ? freeStatus : WAITING,
      },
      () => PlayerLogic.sendGetFreeBox(ActivityPayEveryDayLogic.boxOf(activity)),
    );
  }

  /** Draws today's goal, with a button that leads to the recharge. */
  private drawGoal(activity: ActivityInfo, days: PayingDays, today: RowState): void {
    const { jump_name, jump_name2: titleForColourGold } = activity.temActivityDefine;
    const inColourGold = CharData.isColorGoldSwitch();
    const usualTitle = jump_name || TemplateReader.getLanguageById(Text.RECHARGE);
    const title = (inColourGold && titleForColourGold) || usualTitle;
    const reachedText = inColourGold ? COLOUR_GOLD_REACHED_TEXT : Text.TODAY_REACHED;
    const wayOn = { title, go: toRecharge };
    drawToday(this.view.getChild('com_goal'), activity, days, progressText(today), wayOn, reachedText);
  }

  /** Draws a reward box for each day, and the progress bar that connects the boxes. */
  private drawDays({ activityId }: ActivityInfo, { dayTarget, nowDay }: PayingDays, today: RowState): void {
    const area = this.view.getChild('com_days');
    const statusOf = (day: number) => {
      if (day === nowDay) return today.status;
      return day < nowDay ? CLAIMED : WAITING;
    };
    drawDayBoxes(
      area.getChild('lst_box'),
      dayTarget.map(({ row }, index) => ({
        title: TemplateReader.getLanguageById2(Text.DAY, index + 1),
        rewards: String(row.rewards),
        status: statusOf(index + 1),
      })),
      (index) => sendGetReward(activityId, dayTarget[index].id),
    );
    const claimedDays = today.status === CLAIMED ? nowDay : nowDay - 1;
    const bar = area.getChild('bar_rewards');
    // The bar begins at the box of the first day.
    bar.max = Math.max(dayTarget.length - 1, 1);
    bar.value = Math.max(claimedDays - 1, 0);
  }
}

/** What the player has paid today and what is still missing, in money or in colour gold. */
function progressText({ count, goal }: RowState): string {
  const inColourGold = CharData.isColorGoldSwitch();
  const shownAmountOf = inColourGold ? CharData.getRMBExchangeColorGold : Number;
  const [paid, needed] = [shownAmountOf(count), shownAmountOf(goal)];
  const paidText = inColourGold ? COLOUR_GOLD_TODAY_OF_TEXT : TODAY_OF_TEXT;
  const missingText = inColourGold ? COLOUR_GOLD_MORE_TEXT : Text.RECHARGE_MORE;
  return [
    TemplateReader.getLanguageById2(paidText, ComFunConfig.frameColorCurrAndNeed3(paid, needed)),
    TemplateReader.getLanguageById2(missingText, needed - paid),
  ].join(' · ');
}
