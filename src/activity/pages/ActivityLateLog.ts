import { sendGetLateLogReward } from '../claims';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { Text } from '../../core/texts';
import { type UiOf, UiComponent } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { isShowRedDot } from '../activityDots';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { firstRows } from '../activityRows';
import { drawTrackStep } from '../rewardTrack';
import { drawSaleButton } from '../stateButton';

/** Column `type` of days with especially good rewards. */
const MILESTONE = 2;
/** Value used instead of the id of a reward: claims all rewards that can be claimed. */
const ALL_REWARDS = 0;
/** Ids of a day's two rewards in claims. */
const freeRewardId = (day: Day) => 10 * day.id;
const paidRewardId = (day: Day) => 10 * day.id + 1;

interface Day {
  id: number;
  day: number;
  type: number;
  desc: string;
  freeRewards: string;
  payRewards: string;
}

/**
 * A reward for each day on which the player logs in. Players who pay once get a second reward for each day.
 *
 * The days are in a long row, which the page first scrolls to the last reward that can be claimed. Beside the row,
 * `updateRight` shows the rewards of the next milestone, a day with especially good rewards. They change while the
 * player scrolls.
 */
export class ActivityLateLog extends ActivityPage<'Activity/LateLog'> {
  protected override readonly background = 'courtyard';
  protected override readonly hero = 1019;
  /** The days in their order. */
  private cfgs: Day[] = [];

  constructor() {
    super('Activity/LateLog');
    this.view.getChild('btn_add').onClick(this, () => this.getRwd(ALL_REWARDS));
    this.view.getChild('lst_rewards').scrollPane?.on('scroll', this, this.updateRight);
  }

  override onDisplay(record: ActivityParam): boolean {
    const isShown = super.onDisplay(record);
    if (!isShown) return false;
    const list = this.view.getChild('lst_rewards');
    if (!record.isBack()) list.scrollToView(this.getMaxIdx(this.binding.activity!), false, true);
    this.updateRight();
    return true;
  }

  /** Index of the last day with a reward to claim, or 0. */
  private getMaxIdx(activity: ActivityInfo): number {
    const lastClaimable = this.cfgs.findLastIndex((day) =>
      Object.values(statusesOf(activity, day)).includes(CLAIMABLE),
    );
    return Math.max(lastClaimable, 0);
  }

  /**
   * Called when the page opens and after each change: lists the days with their free and paid rewards, and offers the
   * payment that unlocks the paid rewards.
   */
  refresh(activity: ActivityInfo): void {
    const { view } = this;
    this.cfgs = firstRows<Day>(activity).sort((a, b) => a.day - b.day);
    const hasBought = activity.mapOtherInfo.isBuy === 1;
    view.setPage('c_lock', !hasBought);
    const productOfPaidRewards = numberSetting(Setting.SECOND_LINE_OF_DAYS);
    drawSaleButton(view.getChild('btn_upgrade'), hasBought ? CLAIMED : WAITING, {
      product: productOfPaidRewards,
      ext: String(activity.activityId),
      text: Text.UNLOCK,
      taken: Text.BOUGHT,
    });

    // The button claims all rewards at once.
    const hasClaimableReward = isShowRedDot(activity.activityId);
    view.getChild('btn_add').visible = hasClaimableReward;
    const list = view.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/track_column'>) =>
      this.updateRwd(activity, index, item),
    );
    list.numItems = this.cfgs.length;
  }

  /** Draws the free and the paid rewards of a day. */
  private updateRwd(activity: ActivityInfo, index: number, item: UiOf<'Activity/track_column'>): void {
    const day = this.cfgs[index];
    const { free: freeStatus, paid: paidStatus } = statusesOf(activity, day);
    drawTrackStep(item, {
      title: day.desc,
      free: day.freeRewards,
      paid: day.payRewards,
      freeStatus,
      paidStatus,
      claimFree: () => this.getRwd(freeRewardId(day)),
      claimPaid: () => this.getRwd(paidRewardId(day)),
    });
  }

  private getRwd(rewardId: number): void {
    sendGetLateLogReward(this.binding.m_activityId, rewardId);
  }

  /** Shows the rewards of the next milestone beyond the visible part of the list, or of the last one at its end. */
  private updateRight(): void {
    const { cfgs: days, lastVisibleDay } = this;
    const isMilestone = ({ type }: (typeof days)[number]) => type === MILESTONE;
    const nextMilestone =
      days.find((day, index) => index > lastVisibleDay && isMilestone(day)) ?? days.findLast(isMilestone);
    const area = this.view.getChild('com_next');
    area.visible = !!nextMilestone;
    if (!nextMilestone) return;
    area.getChild('text_title2').text = nextMilestone.desc;

    const drawReward = (slot: UiComponent, reward: string) => {
      slot.visible = !!reward;
      if (reward) ComSlot.setComSlot(slot, splitList(reward)[0]);
    };
    drawReward(area.getChild('com_itemNormal'), nextMilestone.freeRewards);
    drawReward(area.getChild('com_itemAdd'), nextMilestone.payRewards);
  }

  /** Index of the last day in the visible part of the list. A day counts if half of its column is visible. */
  private get lastVisibleDay(): number {
    const list = this.view.getChild('lst_rewards');
    const columnWidth = list.roomFor(1).width + list.columnGap;
    const rightEdge = (list.scrollPane?.posX ?? 0) + list.width;
    return Math.floor((rightEdge - columnWidth / 2) / columnWidth);
  }
}

/** States of a day's free and paid rewards. */
function statusesOf({ mapOtherInfo, arySelfRecord: claimedIds }: ActivityInfo, day: Day) {
  const isReached = mapOtherInfo.proc >= day.day;
  const hasBought = mapOtherInfo.isBuy === 1;
  const status = (rewardId: number, canClaim: boolean) => {
    if (claimedIds.includes(rewardId)) return CLAIMED;
    return canClaim ? CLAIMABLE : WAITING;
  };
  return {
    free: status(freeRewardId(day), !!day.freeRewards && isReached),
    paid: status(paidRewardId(day), !!day.payRewards && hasBought && isReached),
  };
}
