import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { TweenEffect } from '../ui/framework/TweenEffect';
import { ComSlot } from '../ui/widgets/ComSlot';
import { UiList } from '../engine/ui/UiList';

const MS_BETWEEN_ROWS = 250;
const COUNT_UP_MS = 600;

type RewardRow = UiOf<'AcEvent/Com_expressquility.lst_item_item'>;

/** The list of the rewards that a cart brings. Rewards are texts "type:id:amount". */
export class CartRewards {
  private RewardArr: string[] = [];

  constructor(private readonly list: UiList<RewardRow>) {
    list.setRenderer(this, this.drawReward);
  }

  show(rewards: string[]): void {
    this.RewardArr = rewards;
    this.list.numItems = rewards.length;
  }

  private drawReward(index: number, item: RewardRow): void {
    item.getChild('ani_item').visible = false;
    item.getChild('ani_item').playing = false;
    ComSlot.setComSlot(item.getChild('btn_item'), this.RewardArr[index]);
  }

  /**
   * Lets the amounts grow from those of the previous cart to those of a better one. The rows begin one after the other.
   * Returns the milliseconds until the last one has finished.
   */
  grow(oldRewards: string[], newRewards: string[]): number {
    const oldAmounts = amountsByItem(oldRewards);
    const newAmounts = amountsByItem(newRewards);
    const oldAmountOf = (item: string) => oldAmounts.get(item) ?? 0;
    const hasNewKinds = oldAmounts.size !== newAmounts.size;
    // The list needs a row for each new kind of items. Its amount grows from 0.
    if (hasNewKinds) this.show([...newAmounts.keys()].map((item) => `${item}:${oldAmountOf(item)}`));
    const replacesTimers = false;
    [...newAmounts].forEach(([item, amount], i) => {
      timer.once(MS_BETWEEN_ROWS * i, this, () => this.countUpReward(i, oldAmountOf(item), amount), [], replacesTimers);
    });
    return MS_BETWEEN_ROWS * (newAmounts.size - 1) + COUNT_UP_MS;
  }

  /** Flashes a reward and counts its amount up. */
  private countUpReward(index: number, from: number, to: number): void {
    const item = this.list.getChildAt(index) as RewardRow | null;
    if (!item) return;
    item.getChild('ani_item').playOnce();
    const amount = item.getChild('btn_item').findChild('text_num');
    if (amount) TweenEffect.inst.playNum(from, to, amount, COUNT_UP_MS, false, 2);
  }

  /** Ends the animation when the window closes. */
  stop(): void {
    timer.clearAll(this);
  }
}

/** Amounts by "type:id" of the item. */
function amountsByItem(rewards: string[]): Map<string, number> {
  return new Map(
    rewards.map((reward) => {
      const [type, id, amount] = reward.split(':');
      return [`${type}:${id}`, Number(amount)];
    }),
  );
}
