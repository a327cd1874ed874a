/**
 * By how much the items of a list are longer or shorter than the usual item. Most items have no difference, so the sum for
 * thousands of items is found without a loop over all of them.
 */
export class LengthDifferences {
  private readonly byItem = new Map<number, number>();
  /** The items that have a difference, in ascending order. */
  private items: number[] = [];
  /** For each of `items`: the sum of all differences up to this item. */
  private sums: number[] = [];
  /** Whether `items` and `sums` are up to date. */
  private areSumsValid = true;

  get isEmpty(): boolean {
    return !this.byItem.size;
  }

  /** Sets the difference of an item. Returns whether it has changed. */
  set(item: number, difference: number): boolean {
    if ((this.byItem.get(item) ?? 0) === difference) return false;
    if (difference) this.byItem.set(item, difference);
    else this.byItem.delete(item);
    this.areSumsValid = false;
    return true;
  }

  /** Removes the differences of all items from `first` on. */
  clear(first: number): void {
    for (const item of this.byItem.keys()) if (item >= first) this.byItem.delete(item);
    this.areSumsValid = false;
  }

  /** The sum of the differences of all items before this one. */
  sumBefore(item: number): number {
    if (this.isEmpty) return 0;
    if (!this.areSumsValid) this.addUp();
    const count = countBelow(item, this.items);
    return count ? this.sums[count - 1] : 0;
  }

  private addUp(): void {
    this.areSumsValid = true;
    this.items = [...this.byItem.keys()].sort((a, b) => a - b);
    let sum = 0;
    this.sums = this.items.map((item) => (sum += this.byItem.get(item)!));
  }
}

/** How many of the `ascending` numbers are less than `limit`. */
function countBelow(limit: number, ascending: readonly number[]): number {
  let leastCount = 0;
  let mostCount = ascending.length;
  while (leastCount < mostCount) {
    const middle = (leastCount + mostCount) >> 1;
    if (ascending[middle] < limit) leastCount = middle + 1;
    else mostCount = middle;
  }
  return leastCount;
}
