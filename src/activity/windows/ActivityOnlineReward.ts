import { onlineTime } from '../timeLeft';
import { MINUTE } from '../../core/day';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMED } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityWindow } from '../ActivityWindow';
import { inClaimOrder, type RowState, rowStates } from '../rowStates';
import { isStart } from '../runningActivities';

const AT_ONCE_TEXT = 108081;
const MINUTES_ONLINE_TEXT = 108012;

enum Wait {
  TAKEN,
  CLAIMABLE,
  /** The next reward, which shows the time left. */
  NEXT,
  LATER,
}

const needed = ({ row }: RowState) => Number(row.onlinetime);

/** State of each reward when the player has been online for `time` seconds. */
export function waitStates(states: readonly RowState[], time: number): Wait[] {
  const next = Math.min(...states.filter((one) => one.status !== CLAIMED && needed(one) > time).map(needed));
  return states.map((one) => {
    if (one.status === CLAIMED) return Wait.TAKEN;
    if (needed(one) <= time) return Wait.CLAIMABLE;
    return needed(one) === next ? Wait.NEXT : Wait.LATER;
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

  refresh(activity: ActivityInfo): void {
    this.m_aryList = inClaimOrder(rowStates(activity));
    const next = this.m_aryList.find(({ status }) => status !== CLAIMED);
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'OnlineReward/OnlineReward.lst_item_item'>) => {
      const { id, row } = this.m_aryList[index];
      const time = Number(row.onlinetime);
      item.name = `reward_${id}`;
      item.getChild('text_title').text =
        time > 0
          ? TemplateReader.getLanguageById2(MINUTES_ONLINE_TEXT, time / MINUTE)
          : TemplateReader.getLanguageById(AT_ONCE_TEXT);
      fillRewards(item.getChild('lst_item'), String(row.rewards));
      const button = item.getChild('btn_ok');
      button.offAll(this);
      // Rewards can only be claimed in their order, so every button claims the next one.
      button.onClick(this, () => next && ActivityLogic.sendGetReward(activity.activityId, next.id));
    });
    list.numItems = this.m_aryList.length;
  }

  override tick(activity: ActivityInfo): void {
    const time = onlineTime(activity, CharData.getCurServerTime());
    const runs = isStart(activity.activityId);
    const list = this.view.getChild('lst_item');
    waitStates(this.m_aryList, time).forEach((wait, index) => {
      const item = list.getChildAt(index) as UiOf<'OnlineReward/OnlineReward.lst_item_item'>;
      item.setPage('cState', runs ? wait : Wait.TAKEN);
      const secondsLeft = Math.ceil(needed(this.m_aryList[index]) - time);
      item.getChild('text_des').text = wait === Wait.NEXT ? TimeUtil.getTimeStr(secondsLeft, 'ms', false) : '';
    });
  }
}
