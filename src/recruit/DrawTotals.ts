import { type Drawn, rewardEntry } from './drawnReward';

/** Rewards of several draws in a row, to list them together. */
export class DrawTotals {
  /** Entries for `showRewards`. */
  readonly rewards: string[] = [];
  /** Number of each gift, by "type:id". */
  private readonly giftCounts = new Map<string, number>();

  /** Adds the rewards of a draw. `gifts` are further rewards "type:id:count". */
  add(rewards: readonly Drawn[], gifts: readonly string[]): void {
    this.rewards.push(...rewards.map(rewardEntry));
    for (const gift of gifts) {
      const [type, id, count] = gift.split(':');
      const item = `${type}:${id}`;
      this.giftCounts.set(item, (this.giftCounts.get(item) ?? 0) + Number(count));
    }
  }

  /** Equal gifts are one entry, in the place of the first. */
  get gifts(): string[] {
    return [...this.giftCounts].map(([item, count]) => `${item}:${count}`);
  }
}
