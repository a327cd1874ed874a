/**
 * Milliseconds after which a client address that was served counts as new again, so that it comes first in the queue.
 */
const RECENT_MS = 10_000;

/**
 * A queue of waiting logins in which client addresses take turns. Addresses that were not served recently come first,
 * and clients of the same address wait behind each other: a crowd delays nobody else, whether it has one address or
 * fifty.
 */
export class AddressQueue<T extends { payer: string | number }> {
  /** Waiting entries by address (`payer`), for addresses that were not served recently. */
  private readonly newAddresses = new Map<T['payer'], Set<T>>();
  /**
   * Waiting entries of addresses that were served recently. The last one served is at the end, here and in `servedAt`.
   */
  private readonly servedAddresses = new Map<T['payer'], Set<T>>();
  private readonly servedAt = new Map<T['payer'], number>();

  get size(): number {
    return this.newAddresses.size + this.servedAddresses.size;
  }

  add(entry: T): void {
    const { payer } = entry;
    const waiting = this.newAddresses.get(payer) ?? this.servedAddresses.get(payer);
    if (waiting) waiting.add(entry);
    else (this.wasServed(payer) ? this.servedAddresses : this.newAddresses).set(payer, new Set([entry]));
  }

  /** Removes an entry that is served now. All further entries of its address wait behind the other addresses. */
  delete(entry: T): void {
    const { payer: address } = entry;
    const entriesOfAddress = this.newAddresses.get(address) ?? this.servedAddresses.get(address);
    const wasInQueue = entriesOfAddress?.delete(entry);
    if (!wasInQueue) return;
    this.sendToBack(address, entriesOfAddress!);
    this.markServed(address);
  }

  /** Puts an address behind all others, or removes it if it has no more entries. */
  private sendToBack(address: T['payer'], entries: Set<T>): void {
    this.newAddresses.delete(address);
    // Deleting the address first moves it to the end of the map.
    this.servedAddresses.delete(address);
    if (entries.size) this.servedAddresses.set(address, entries);
  }

  private markServed(address: T['payer']): void {
    // Deleting the address first moves it to the end of the map, where the latest ones are.
    this.servedAt.delete(address);
    this.servedAt.set(address, performance.now());
  }

  /** Whether this address was served recently. Also forgets the addresses that were served longer ago. */
  private wasServed(payer: T['payer']): boolean {
    const recently = performance.now() - RECENT_MS;
    for (const [address, at] of this.servedAt) {
      if (at > recently) break;
      this.servedAt.delete(address);
    }
    return this.servedAt.has(payer);
  }

  /** The first entry of each address, in the order in which they are served. */
  *[Symbol.iterator](): Iterator<T> {
    for (const addresses of [this.newAddresses, this.servedAddresses])
      for (const [first] of addresses.values()) yield first;
  }
}
