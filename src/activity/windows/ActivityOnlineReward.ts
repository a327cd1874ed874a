import { sendGetReward } from '../claims';
import { onlineTime } from '../timeLeft';
import { MINUTE } from '../../core/day';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMED } from '../ActivityItemInfo';
import { ActivityWindow } from '../ActivityWindow';
import { showGreatPrize } from '../greatPrize';
import { inClaimOrder, type RowState, rowStates } from '../rowStates';
import { isStart } from '../runningActivities';

const AT_ONCE_TEXT = 108081;
const MINUTES_ONLINE_TEXT = 108012;

/** Pages of the controller `cState`. */
enum Wait {
  TAKEN,
  CLAIMABLE,
  /** The next reward, which shows the time left. */
  NEXT,
  LATER,
  /** Used before the activity has started. The page of taken rewards has no button either. */
  NO_BUTTON = TAKEN,
}

const secondsNeeded = ({ row }: RowState) => Number(row.onlinetime);

/** State of each reward when the player has been online for `onlineSeconds`. */
function waitStates(states: readonly RowState[], onlineSeconds: number): Wait[] {
  const unreached = states.filter((reward) => reward.status !== CLAIMED && secondsNeeded(reward) > onlineSeconds);
  const next = Math.min(...unreached.map(secondsNeeded));
  return states.map((reward) => {
    if (reward.status === CLAIMED) return Wait.TAKEN;
    if (secondsNeeded(reward) <= onlineSeconds) return Wait.CLAIMABLE;
    return secondsNeeded(reward) === next ? Wait.NEXT : Wait.LATER;
  });
}

/** Rewards for the time that the player spends online. */
export class ActivityOnlineReward extends ActivityWindow<'OnlineReward/OnlineReward'> {
  protected override readonly ignoresEarlyTaps = true;
  protected override readonly closesIntoButton = true;
  private m_aryList: RowState[] = [];

  constructor() {
    super('OnlineReward/OnlineReward');
  }

  /** Lists the rewards with the minutes that the player must be online. `tick` draws their states. */
  refresh(activity: ActivityInfo): void {
    this.m_aryList = inClaimOrder(rowStates(activity));
    const nextReward = this.m_aryList.find(({ status }) => status !== CLAIMED);
    const list = this.view.getChild('lst_item');
    const titleOf = (reward: RowState) => {
      const minutes = secondsNeeded(reward) / MINUTE;
      return minutes > 0
        ? TemplateReader.getLanguageById2(MINUTES_ONLINE_TEXT, minutes)
        : TemplateReader.getLanguageById(AT_ONCE_TEXT);
    };
    list.setRenderer(this, (index: number, item: UiOf<'OnlineReward/OnlineReward.lst_item_item'>) => {
      const reward = this.m_aryList[index];
      item.name = `reward_${reward.id}`;
      item.getChild('text_title').text = titleOf(reward);
      fillRewards(item.getChild('lst_item'), String(reward.row.rewards));
      const button = item.getChild('btn_ok');
      button.offAll(this);
      // Rewards can only be claimed in their order, so every button claims the next one.
      button.onClick(this, () => nextReward && sendGetReward(activity.activityId, nextReward.id));
    });
    list.numItems = this.m_aryList.length;
    showGreatPrize(this.view.getChild('com_great'), this.m_aryList, secondsNeeded, titleOf);
  }

  /** Updates which rewards can be claimed, and the time until the next reward. */
  override tick(activity: ActivityInfo): void {
    const onlineSeconds = onlineTime(activity, CharData.getCurServerTime());
    const hasStarted = isStart(activity.activityId);
    const list = this.view.getChild('lst_item');
    waitStates(this.m_aryList, onlineSeconds).forEach((wait, index) => {
      const item = list.getChildAt(index) as UiOf<'OnlineReward/OnlineReward.lst_item_item'>;
      item.setPage('cState', hasStarted ? wait : Wait.NO_BUTTON);
      const secondsLeft = Math.ceil(secondsNeeded(this.m_aryList[index]) - onlineSeconds);
      item.getChild('text_des').text = wait === Wait.NEXT ? TimeUtil.getTimeStr(secondsLeft, 'ms', false) : '';
    });
  }
}
