import { setImmediate as nextRound } from 'node:timers/promises';
import { ByAddress } from './ByAddress';

/** Milliseconds of the server's time that somebody may take at once, and then for each second in which the server rests. */
const MOST = 1000;
const PER_SECOND = 100;
/** Whoever has cost less than this goes before those who come. */
const LITTLE = 200;
/** What those of one address may have cost together, such as a school that has just come back: beyond that all others go first. */
const MOST_TOGETHER = 5000;
/** Milliseconds after which one of them is let in all the same, or a few players who never rest would keep everybody else out. */
const LONGEST_CLOSED = 400;
/** Milliseconds after which one of those goes first for whom nobody waits, or players who never rest would keep all news back. */
const LONGEST_BEHIND = 100;
/** Of so many milliseconds one is for whoever has waited longest, or those who play most would wait until the others rest. */
const ONE_IN = 15;
/** Milliseconds after which those are heard who have come meanwhile, and those who have cost too much. */
const ROUND = 15;
const PAUSE = 50;

/** A player, or the address of somebody who is not in. */
type Payer = string | number;
interface Waiting {
  payer: Payer;
  /** All who come from his address. */
  crowd: Payer;
  /** Answers who has to pay for it. */
  answer: () => Payer;
  done: () => void;
  failed: (error: unknown) => void;
}

const isComing = (payer: Payer) => typeof payer === 'string';
const nextTick = () => new Promise<void>((resolve) => process.nextTick(resolve));

/**
 * Requests are answered one after another: first that of whoever has cost least, and who costs too much has to wait. Each player who comes
 * asks a hundred things at once, and gives up when answers take too long: when all come together, such as after a restart, they are let in
 * one after the other.
 */
export class Turns {
  private readonly waiting = new Set<Waiting>();
  private readonly coming = new ByAddress<Waiting>();
  private readonly later = new Set<Waiting>();
  /** In the order in which they were last served. */
  private readonly spent = new Map<Payer, { cost: number; at: number }>();
  private isCalled = false;
  private hasLineOpened = false;
  private letInAt = -Infinity;
  private wentFirstAt = -Infinity;
  /** When whoever has waited longest goes first again. */
  private longestGoesAt = -Infinity;
  /** Milliseconds in which it has answered. */
  private busy = 0;

  constructor(private readonly enforced: boolean) {}

  take(payer: Payer, answer: () => Payer, address = ''): Promise<void> {
    return this.wait(isComing(payer) ? this.coming : this.waiting, payer, answer, address);
  }

  /** For what nobody waits for: everybody else goes first, except now and then. */
  takeLast(payer: Payer, answer: () => Payer, address = ''): Promise<void> {
    return this.wait(this.later, payer, answer, address);
  }

  private wait(among: { add(one: Waiting): void }, payer: Payer, answer: () => Payer, address: string): Promise<void> {
    return new Promise((done, failed) => {
      const one = { payer, crowd: `all of ${address}`, answer, done, failed };
      if (!this.enforced) {
        this.serve(one);
        return;
      }
      among.add(one);
      this.call();
    });
  }

  private call(): void {
    if (this.isCalled) return;
    this.isCalled = true;
    setImmediate(() => void this.round());
  }

  /** Somebody's line has opened; others may wait for theirs. */
  lineOpened(): void {
    this.hasLineOpened = true;
  }

  private async round(): Promise<void> {
    // Node opens one line between two rounds: whoever comes behind a crowd would have to wait for all of its logins.
    for (const end = performance.now() + ROUND; this.hasLineOpened && performance.now() < end; await nextRound())
      this.hasLineOpened = false;
    const end = performance.now() + ROUND;
    let next = this.next();
    while (next && performance.now() < end) {
      const start = performance.now();
      const [longest] = this.waiting;
      const [late] = this.later;
      if (next === late) this.wentFirstAt = start;
      for (const all of [this.waiting, this.coming, this.later]) all.delete(next);
      this.serve(next);
      // Short answers in between don't end the pause that a long one has brought.
      if (next === longest && start >= this.longestGoesAt)
        this.longestGoesAt = start + ONE_IN * (performance.now() - start);
      if (isComing(next.payer)) {
        this.letInAt = performance.now();
        // What he asks now is on its way.
        break;
      }
      // Whoever has asked for more stands in line again.
      await nextTick();
      next = this.next();
    }
    this.isCalled = false;
    if (next) this.call();
    else if (this.waiting.size + this.coming.size + this.later.size) setTimeout(() => this.call(), PAUSE);
  }

  private next(): Waiting | undefined {
    const now = performance.now();
    const rested = now - this.busy;
    const costOf = ({ payer }: Waiting) => this.costOf(payer, rested);
    const first = (all: Iterable<Waiting>) => {
      for (const one of all) if (costOf(one) <= MOST) return one;
      return undefined;
    };
    const newcomer = now > this.letInAt + LONGEST_CLOSED && first(this.coming);
    if (newcomer) return newcomer;
    // Also those who have cost too much: where the server never rests, that does not fade.
    const [late] = this.later;
    if (late && now > this.wentFirstAt + LONGEST_BEHIND) return late;
    const [longest] = this.waiting;
    if (longest && now >= this.longestGoesAt) return longest;
    const tooMuchOf = ({ crowd }: Waiting) => Math.max(0, this.costOf(crowd, rested) - MOST_TOGETHER);
    let next: Waiting | undefined;
    let least = Infinity;
    for (const one of this.waiting) {
      const own = costOf(one);
      const cost = own + tooMuchOf(one);
      if (own < MOST && cost < least) [next, least] = [one, cost];
    }
    const guest = first(this.coming);
    if (guest && least >= LITTLE + tooMuchOf(guest)) return guest;
    return next ?? first(this.later);
  }

  private serve({ payer, crowd, answer, done, failed }: Waiting): void {
    const start = performance.now();
    let owes = payer;
    try {
      owes = answer();
      done();
    } catch (error) {
      failed(error);
    }
    const end = performance.now();
    this.busy += end - start;
    const at = end - this.busy;
    for (const one of [owes, crowd]) {
      const cost = Math.min(this.costOf(one, at) + end - start, 2 * MOST_TOGETHER);
      this.spent.delete(one);
      this.spent.set(one, { cost, at });
    }
    // Each address would stay here for ever otherwise: `costOf` forgets it once its cost has fallen to zero.
    for (const longestGone of this.spent.keys()) if (this.costOf(longestGone, at)) break;
  }

  /** Where many never let the server rest, they still pay for all of it: nobody else has to wait for them. */
  private costOf(payer: Payer, rested: number): number {
    const known = this.spent.get(payer);
    const left = known ? known.cost - ((rested - known.at) / 1000) * PER_SECOND : 0;
    if (left > 0) return left;
    if (known) this.spent.delete(payer);
    return 0;
  }
}
