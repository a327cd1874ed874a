/** Milliseconds after which an address that was served is like one that has just come. */
const RECENTLY = 10_000;

/**
 * Those who come from one address wait behind each other, and the addresses take turns, first those that were not served lately: a crowd
 * from one place keeps nobody else waiting, nor does one from fifty.
 */
export class ByAddress<T extends { payer: string | number }> {
  private readonly fresh = new Map<T['payer'], Set<T>>();
  /** Who was served last stands last, here and below. */
  private readonly others = new Map<T['payer'], Set<T>>();
  private readonly servedAt = new Map<T['payer'], number>();

  get size(): number {
    return this.fresh.size + this.others.size;
  }

  add(one: T): void {
    const { payer } = one;
    const waiting = this.fresh.get(payer) ?? this.others.get(payer);
    if (waiting) waiting.add(one);
    else (this.wasServed(payer) ? this.others : this.fresh).set(payer, new Set([one]));
  }

  /** His address stands last from now on. */
  delete(one: T): void {
    const { payer } = one;
    const waiting = this.fresh.get(payer) ?? this.others.get(payer);
    if (!waiting?.delete(one)) return;
    this.fresh.delete(payer);
    this.others.delete(payer);
    if (waiting.size) this.others.set(payer, waiting);
    this.servedAt.delete(payer);
    this.servedAt.set(payer, performance.now());
  }

  private wasServed(payer: T['payer']): boolean {
    const since = performance.now() - RECENTLY;
    for (const [old, at] of this.servedAt) {
      if (at > since) break;
      this.servedAt.delete(old);
    }
    return this.servedAt.has(payer);
  }

  /** Whose turn it is, and who would come next. */
  *[Symbol.iterator](): Iterator<T> {
    for (const all of [this.fresh, this.others]) for (const [first] of all.values()) yield first;
  }
}
