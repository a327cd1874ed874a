import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { isShowRedDot } from '../activityDots';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { firstRows } from '../activityRows';
import { drawTrackStep } from '../rewardTrack';
import { drawSaleButton } from '../stateButton';

const MILESTONE = 2;

interface Day {
  id: number;
  day: number;
  type: number;
  desc: string;
  freeRewards: string;
  payRewards: string;
}

/** A reward for each day on which the player logs in. Players who pay once get a second reward for each day. */
export class ActivityLateLog extends ActivityPage<'Activity/LateLog'> {
  protected override readonly background = 'courtyard';
  protected override readonly hero = 1019;
  private cfgs: Day[] = [];

  constructor() {
    super('Activity/LateLog');
    this.view.getChild('btn_add').onClick(this, () => this.getRwd(0));
    this.view.getChild('lst_rewards').scrollPane?.on('scroll', this, this.updateRight);
  }

  override onDisplay(record: ActivityParam): boolean {
    const isShown = super.onDisplay(record);
    if (isShown) {
      const list = this.view.getChild('lst_rewards');
      if (!record.isBack()) list.scrollToView(this.getMaxIdx(this.binding.activity!), false, true);
      this.updateRight();
    }
    return isShown;
  }

  /** Index of the last day with a reward to claim, or 0. */
  private getMaxIdx(activity: ActivityInfo): number {
    return Math.max(
      this.cfgs.findLastIndex((_, index) => this.statuses(activity, index).includes(CLAIMABLE)),
      0,
    );
  }

  private getRwd(awardId: number): void {
    ActivityLogic.sendGetLateLogReward(this.binding.m_activityId, awardId);
  }

  /** States of a day's free and paid rewards. */
  private statuses({ mapOtherInfo, arySelfRecord }: ActivityInfo, index: number): [free: number, paid: number] {
    const { id, day, freeRewards, payRewards } = this.cfgs[index];
    const status = (reward: string, isOpen: boolean, record: number) =>
      arySelfRecord.includes(record) ? CLAIMED : reward && isOpen && mapOtherInfo.proc >= day ? CLAIMABLE : WAITING;
    return [status(freeRewards, true, 10 * id), status(payRewards, mapOtherInfo.isBuy === 1, 10 * id + 1)];
  }

  refresh(activity: ActivityInfo): void {
    const { view } = this;
    this.cfgs = firstRows<Day>(activity).sort((a, b) => a.day - b.day);
    const hasBought = activity.mapOtherInfo.isBuy === 1;
    view.setPage('c_lock', !hasBought);
    drawSaleButton(view.getChild('btn_upgrade'), hasBought ? CLAIMED : WAITING, {
      product: numberSetting(Setting.SECOND_LINE_OF_DAYS),
      ext: String(activity.activityId),
      text: Text.UNLOCK,
      taken: Text.BOUGHT,
    });
    view.getChild('btn_add').visible = isShowRedDot(activity.activityId);
    const list = view.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/track_column'>) =>
      this.updateRwd(activity, index, item),
    );
    list.numItems = this.cfgs.length;
  }

  private updateRwd(activity: ActivityInfo, index: number, item: UiOf<'Activity/track_column'>): void {
    const { id, desc, freeRewards, payRewards } = this.cfgs[index];
    const [freeStatus, paidStatus] = this.statuses(activity, index);
    drawTrackStep(item, {
      title: desc,
      free: freeRewards,
      paid: payRewards,
      freeStatus,
      paidStatus,
      claimFree: () => this.getRwd(10 * id),
      claimPaid: () => this.getRwd(10 * id + 1),
    });
  }

  /** Shows the rewards of the next milestone (a row of type `MILESTONE`) beyond the visible part of the list. */
  private updateRight(): void {
    const list = this.view.getChild('lst_rewards');
    const column = list.roomFor(1).width + list.columnGap;
    const lastSeen = Math.floor(((list.scrollPane?.posX ?? 0) + list.width - column / 2) / column);
    const milestones = this.cfgs.filter(({ type }) => type === MILESTONE);
    const next = milestones.find((one) => this.cfgs.indexOf(one) > lastSeen) ?? milestones.at(-1);
    const box = this.view.getChild('com_next');
    box.visible = !!next;
    if (!next) return;
    box.getChild('text_title2').text = next.desc;
    for (const [name, reward] of [
      ['com_itemNormal', next.freeRewards],
      ['com_itemAdd', next.payRewards],
    ] as const) {
      const slot = box.getChild(name);
      slot.visible = !!reward;
      if (reward) ComSlot.setComSlot(slot, splitList(reward)[0]);
    }
  }
}
