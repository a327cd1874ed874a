interface Rate {
  /** Number of events, such as requests or logins, that are allowed at once after a pause. */
  most: number;
  /** Number of further events that are allowed with each second. */
  perSecond: number;
}

/** Limits that no honest player reaches, nor a school or an office whose players share one address. */
const RATES = {
  /** Requests per connection. */
  request: { most: 400, perSecond: 40 },
  /** Per address: `login`, `newAccount` and `wrongPassword`. */
  login: { most: 600, perSecond: 10 },
  newAccount: { most: 200, perSecond: 1 / 30 },
  wrongPassword: { most: 100, perSecond: 1 / 2 },
  /** Wrong passwords per address and account: strangers at other addresses cannot lock the owner out. */
  guess: { most: 10, perSecond: 1 / 20 },
  /** Logins with the right password, per account. */
  entry: { most: 30, perSecond: 1 / 5 },
  /** Errors that the server logs, for all requests together. */
  report: { most: 50, perSecond: 1 / 60 },
} satisfies Record<string, Rate>;

/** Most counters that are kept in memory. Beyond this number, the oldest are dropped. */
const MAX_COUNTERS = 100_000;

export class Limits {
  /**
   * Counters by kind and key; the last one changed is at the end. `performance.now` gives their times, since the
   * machine's clock may be set back.
   */
  private readonly counters = new Map<string, { count: number; at: number }>();

  constructor(readonly enforced: boolean) {}

  /** Counts `times` events of an address, an account or a connection. Returns false when that exceeds the limit. */
  allow(kind: keyof typeof RATES, whose: string | number = '', times = 1): boolean {
    if (!this.enforced) return true;
    const { most } = RATES[kind];
    const count = this.countOf(kind, whose) + times;
    // Further refused events do not make the wait longer.
    this.storeCount(`${kind} ${whose}`, Math.min(count, most + 1));
    return count <= most;
  }

  private storeCount(key: string, count: number): void {
    // Deleting the counter first moves it to the end of the map, where the latest ones are.
    this.counters.delete(key);
    this.counters.set(key, { count, at: performance.now() / 1000 });
    if (this.counters.size > MAX_COUNTERS) this.counters.delete(this.counters.keys().next().value!);
  }

  /** Whether one more event would be allowed. Does not count the event. */
  hasRoom(kind: keyof typeof RATES, whose: string | number): boolean {
    return !this.enforced || this.countOf(kind, whose) + 1 <= RATES[kind].most;
  }

  /** The events that still count. Their number falls with time. */
  private countOf(kind: keyof typeof RATES, whose: string | number): number {
    const counter = this.counters.get(`${kind} ${whose}`);
    if (!counter) return 0;
    const secondsSince = performance.now() / 1000 - counter.at;
    return Math.max(0, counter.count - secondsSince * RATES[kind].perSecond);
  }
}
