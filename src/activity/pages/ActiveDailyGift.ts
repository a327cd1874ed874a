import { getRightID } from '../shops';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { ActivityDailyGiftLogic } from '../ActivityDailyGiftLogic';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { rowById } from '../activityRows';
import { drawGoalCard } from '../offerCard';
import { isStart } from '../runningActivities';

const PAID_TEXT = 108437;
const PAID_IN_COLOUR_GOLD_TEXT = 108515;

/** What the player has paid today, in green if it is enough and in red if not. */
function progressText(paidToday: number, goal: number): string {
  const color = paidToday >= goal ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
  const text = CharData.isColorGoldSwitch() ? PAID_IN_COLOUR_GOLD_TEXT : PAID_TEXT;
  return TemplateReader.getLanguageById(text, [color, Math.min(paidToday, goal), goal]);
}

/** A daily gift for players who have paid a minimum amount on that day. The gift depends on the player's level. */
export class ActiveDailyGift extends ActivityPage<'Activity/DailyGift'> {
  protected override readonly background = 'throne';
  protected override readonly hero = 1028;

  constructor() {
    super('Activity/DailyGift');
  }

  override onDisplay(record: ActivityParam): boolean {
    const isShown = super.onDisplay(record);
    GameEventManager.onMsg(Proto.API.ProtoActivity_ActivityDailyGiftReq, this, () => this.binding.refreshView());
    return isShown;
  }

  /** Shows what the player has paid today, and the gift that he gets for it at his level. */
  refresh(activity: ActivityInfo): void {
    const giftForLevel = getRightID();
    const gift = rowById(activity, giftForLevel);
    const goal = numberSetting(Setting.DAILY_GIFT_FROM);
    const { payNum: paidToday } = ActivityDailyGiftLogic;
    const hasPaid = paidToday >= goal;
    const hasEarnedGift = isStart(activity.activityId) && hasPaid && !!gift;
    drawGoalCard(
      this.view.getChild('com_goal'),
      {
        title: TemplateReader.getLanguageById(Text.REWARDS),
        progress: progressText(paidToday, goal),
        rewards: String(gift?.rewards ?? ''),
        status: hasEarnedGift ? statusOfEarnedGift() : WAITING,
      },
      hasPaid ? buttonAfterPayment(!!gift) : buttonBeforePayment(activity),
      () => gift && ActivityDailyGiftLogic.sendDailyGiftReward(gift),
    );
  }
}

const statusOfEarnedGift = () => (ActivityDailyGiftLogic.rwdState ? CLAIMED : CLAIMABLE);

/** Button for a player who has paid enough. Some levels have no gift: the button then shows the text `NONE_YET`. */
const buttonAfterPayment = (hasGift: boolean) => ({
  title: hasGift ? undefined : TemplateReader.getLanguageById(Text.NONE_YET),
  go: null,
});

/** Button for a player who must still pay. After the event, it does nothing. */
const buttonBeforePayment = (activity: ActivityInfo) => ({
  title: rechargeTitle(activity),
  go: isStart(activity.activityId) ? offerRecharge : null,
});

/** Title of a button that leads to the recharge. Some activities have another title while prices are in colour gold. */
export const rechargeTitle = ({ temActivityDefine: define }: ActivityInfo): string =>
  (CharData.isColorGoldSwitch() && define.jump_name2) || TemplateReader.getLanguageById(Text.RECHARGE);

/** Opens the best recharge offer. Windows that would still open automatically after the login are canceled. */
export function offerRecharge(): void {
  ManageBasis.PopPanelLogic.stopPopPanel();
  ManageBasis.PanelManage.JumpRecharge();
}
