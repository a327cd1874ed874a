import type { ActivityInfo } from '../../activity/ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../../activity/ActivityItemInfo';
import { sendGetReward } from '../../activity/claims';
import { isStart } from '../../activity/runningActivities';
import { itemName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { firstStep, rewardsOf, stepProgress, steps, type WheelRow } from './wheel';

const AFTER_DRAWS_TEXT = 108045;
/** Numbers in the names of the buttons. */
const STEP_BUTTONS = [1, 2, 3, 4, 5] as const;

/** Rewards for reaching numbers of draws. Five of them are visible, above a bar with the player's progress. */
export class WheelSteps {
  constructor(private readonly view: UiOf<'RecruitLimitedTime/RecruitLimitedTime'>) {}

  private get m_aryAccReward(): WheelRow[] {
    return steps();
  }

  /**
   * Shows five of the rewards for numbers of draws, beginning with those that are not claimed yet, and the player's
   * progress on the bar.
   */
  show(activity: ActivityInfo, drawCount: number): void {
    const { view, m_aryAccReward: allSteps } = this;
    // If the server has not sent the state of a reward, the number of draws decides.
    const statusOf = (index: number) => {
      const { id, target } = allSteps[index];
      return activity.mapItem.get(id)?.status ?? (drawCount >= target ? CLAIMABLE : WAITING);
    };
    const first = firstStep(allSteps.length, (index) => statusOf(index) === CLAIMED);
    const targets = allSteps.map(({ target }) => target);
    view.getChild('bar_time').max = 100;
    view.getChild('bar_time').value = stepProgress(targets, first, drawCount);
    STEP_BUTTONS.forEach((n, i) =>
      this.showStep(view.getChild(`btn_rewards${n}`), activity, allSteps[first + i], statusOf(first + i)),
    );
  }

  /** Shows a reward. A tap claims it or, if that is not possible, lists what it contains. */
  private showStep(
    button: UiOf<'RecruitLimitedTime/step'>,
    activity: ActivityInfo,
    step: WheelRow,
    status: number,
  ): void {
    // "type:id:count", or empty.
    const reward = rewardsOf(activity, step);
    const [, item, count] = reward.split(':');
    button.setPage('c_state', status);
    button.getChild('title').text = TemplateReader.getLanguageById2(AFTER_DRAWS_TEXT, step.target);
    button.getChild('text_reward').text = reward && `${itemName(item)} x${count}`;
    button.offAll(this);
    button.onClick(this, () => {
      const canClaim = status === CLAIMABLE && isStart(activity.activityId);
      if (canClaim) sendGetReward(activity.activityId, step.id);
      else if (reward) openPanel(PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP, { rewardsInfo: reward });
    });
  }
}
