/** The payer of a task's server time: the uid of a player, or the address of a client that is not logged in. */
export type Payer = string | number;

/** Milliseconds of used time that are forgiven for each second in which the server is idle. */
const FORGIVEN_MS_PER_SECOND = 100;

/**
 * How much server time each player and each client address has used lately. Used time is forgiven only while the server
 * is idle, so on a busy server it counts in full.
 */
export class UsedTimes {
  /**
   * `ms`: milliseconds that the payer had used when he was last charged. `idleMs`: value of `this.idleMs` at that time.
   * The payer who was charged last is at the end of the map.
   */
  private readonly byPayer = new Map<Payer, { ms: number; idleMs: number }>();
  /** Milliseconds since the start in which the server was busy, and in which it was idle. */
  private busyMs = 0;
  private idleMs = 0;

  /** `mostMs`: the most that a payer can have used. Otherwise he might have to wait too long. */
  constructor(private readonly mostMs: number) {}

  /** Notes the present time, so that the server's idle time until now is forgiven. */
  update(now: number): void {
    this.idleMs = now - this.busyMs;
  }

  /** The milliseconds of a payer that still count, as of the last `update` or `charge`. */
  of(payer: Payer): number {
    const used = this.byPayer.get(payer);
    if (!used) return 0;
    const idleSeconds = (this.idleMs - used.idleMs) / 1000;
    return Math.max(0, used.ms - idleSeconds * FORGIVEN_MS_PER_SECOND);
  }

  /** Charges each of the payers for a task that has taken `usedMs` milliseconds and has ended `now`. */
  charge(payers: readonly Payer[], usedMs: number, now: number): void {
    this.busyMs += usedMs;
    this.update(now);
    for (const payer of payers) {
      const ms = Math.min(this.of(payer) + usedMs, this.mostMs);
      // Deleting the entry first moves it to the end of the map.
      this.byPayer.delete(payer);
      this.byPayer.set(payer, { ms, idleMs: this.idleMs });
    }

    // Forget payers whose used time has fallen to zero. Otherwise every address would stay in memory. The payers who
    // were charged longest ago come first.
    for (const payer of this.byPayer.keys()) {
      if (this.of(payer) > 0) break;
      this.byPayer.delete(payer);
    }
  }
}
