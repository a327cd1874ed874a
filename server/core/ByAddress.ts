/** Those who come from one address wait behind each other, and the addresses take turns: a crowd from one place keeps nobody else waiting. */
export class ByAddress<T extends { payer: string | number }> {
  /** Who was served last stands last. */
  private readonly all = new Map<T['payer'], Set<T>>();

  get size(): number {
    return this.all.size;
  }

  add(one: T): void {
    const others = this.all.get(one.payer);
    if (others) others.add(one);
    else this.all.set(one.payer, new Set([one]));
  }

  /** His address stands last from now on. */
  delete(one: T): void {
    const others = this.all.get(one.payer);
    if (!others?.delete(one)) return;
    this.all.delete(one.payer);
    if (others.size) this.all.set(one.payer, others);
  }

  /** Whose turn it is, and who would come next. */
  *[Symbol.iterator](): Iterator<T> {
    for (const [first] of this.all.values()) yield first;
  }
}
