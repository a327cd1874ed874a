interface Rate {
  /** At once, after a rest. */
  most: number;
  /** And then so many a second. */
  perSecond: number;
}

/** What no honest player meets, nor a school or an office whose players all come from one address. */
const RATES = {
  /** Of a line. */
  request: { most: 400, perSecond: 40 },
  /** Of an address. */
  login: { most: 600, perSecond: 10 },
  newAccount: { most: 200, perSecond: 1 / 30 },
  wrongPassword: { most: 100, perSecond: 1 / 2 },
  /** Of an account from one address, so that strangers keep nobody out. */
  guess: { most: 10, perSecond: 1 / 20 },
  /** Of an account, with the right password. */
  entry: { most: 30, perSecond: 1 / 5 },
  /** Of the server: what it writes down about requests that it could not answer. */
  report: { most: 50, perSecond: 1 / 60 },
} satisfies Record<string, Rate>;

const REMEMBERED = 100_000;

export class Limits {
  /** Who was counted last stands last. Times are not those of the clock, which somebody may set back. */
  private readonly spent = new Map<string, { count: number; at: number }>();

  constructor(readonly enforced: boolean) {}

  /** Counts one more of its kind for somebody. False when that is too many. */
  allow(kind: keyof typeof RATES, whose: string | number = '', times = 1): boolean {
    if (!this.enforced) return true;
    const { most } = RATES[kind];
    const count = this.countOf(kind, whose) + times;
    const key = `${kind} ${whose}`;
    this.spent.delete(key);
    this.spent.set(key, { count: Math.min(count, most + 1), at: performance.now() / 1000 });
    if (this.spent.size > REMEMBERED) this.spent.delete(this.spent.keys().next().value!);
    return count <= most;
  }

  /** Whether one more would be allowed; counts nothing. */
  hasRoom(kind: keyof typeof RATES, whose: string | number): boolean {
    return !this.enforced || this.countOf(kind, whose) + 1 <= RATES[kind].most;
  }

  private countOf(kind: keyof typeof RATES, whose: string | number): number {
    const known = this.spent.get(`${kind} ${whose}`);
    return known ? Math.max(0, known.count - (performance.now() / 1000 - known.at) * RATES[kind].perSecond) : 0;
  }
}
