interface Rate {
  /** At once, after a rest. */
  most: number;
  /** And then so many a second. */
  perSecond: number;
}

/** What no honest player meets. */
const RATES = {
  request: { most: 400, perSecond: 40 },
  login: { most: 60, perSecond: 1 },
  newAccount: { most: 20, perSecond: 1 / 60 },
  wrongPassword: { most: 10, perSecond: 1 / 20 },
} satisfies Record<string, Rate>;

const FORGET_ABOVE = 10_000;

export class Limits {
  private readonly spent = new Map<string, { count: number; at: number }>();

  constructor(private readonly enforced: boolean) {}

  /** Counts one more of its kind for somebody: a line, an address, an account. False when that is too many. */
  allow(kind: keyof typeof RATES, whose: string | number): boolean {
    if (!this.enforced) return true;
    const { most, perSecond } = RATES[kind];
    const key = `${kind} ${whose}`;
    const now = Date.now() / 1000;
    const { count, at } = this.spent.get(key) ?? { count: 0, at: now };
    const left = Math.max(0, count - (now - at) * perSecond);
    if (this.spent.size > FORGET_ABOVE) this.spent.clear();
    this.spent.set(key, { count: Math.min(left + 1, most + 1), at: now });
    return left + 1 <= most;
  }
}
