/** Keeps objects for reuse under a key, usually the class name. */
export class Pool {
  private static readonly unused = new Map<string, Set<object>>();

  static take<T extends object>(sign: string, make: () => T): T {
    const kept = Pool.unused.get(sign);
    if (!kept?.size) return make();
    const [item] = kept;
    kept.delete(item);
    return item as T;
  }

  /** Adds an object to the unused ones. Adding the same object twice has no effect. */
  static recover(sign: string, item: object): void {
    const kept = Pool.unused.get(sign);
    if (kept) kept.add(item);
    else Pool.unused.set(sign, new Set([item]));
  }

  static clear(sign: string): void {
    Pool.unused.delete(sign);
  }

  static size(sign: string): number {
    return Pool.unused.get(sign)?.size ?? 0;
  }
}
