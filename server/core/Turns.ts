/** Milliseconds of the server's time that somebody may take at once, and then each second. */
const MOST = 1000;
const PER_SECOND = 100;
/**
 * What somebody who comes counts for until he is in. Each asks a hundred things then, and gives up when answers take too long: when all
 * come at once, such as after a restart, those who are in hear them before the next ones are let in.
 */
const COMING = 200;
/** Milliseconds after which those are heard who have come meanwhile. */
const ROUND = 15;

/** A player, or the address of somebody who is not in. */
type Payer = string | number;
interface Waiting {
  payer: Payer;
  /** Answers who has to pay for it. */
  answer: () => Payer;
  done: () => void;
  failed: (error: unknown) => void;
}

const isComing = ({ payer }: Waiting) => typeof payer === 'string';

/** Requests are answered one after another: first that of whoever has cost least, and who costs too much has to wait. */
export class Turns {
  private readonly waiting: Waiting[] = [];
  private readonly spent = new Map<Payer, { cost: number; at: number }>();
  private isCalled = false;

  constructor(private readonly enforced: boolean) {}

  take(payer: Payer, answer: () => Payer): Promise<void> {
    return new Promise((done, failed) => {
      const one = { payer, answer, done, failed };
      if (!this.enforced) {
        this.serve(one);
        return;
      }
      this.waiting.push(one);
      this.call();
    });
  }

  private call(): void {
    if (this.isCalled || !this.waiting.length) return;
    this.isCalled = true;
    setImmediate(() => {
      this.isCalled = false;
      const end = performance.now() + ROUND;
      const costs = new Map(this.waiting.map((one) => [one, this.costOf(one.payer) + (isComing(one) ? COMING : 0)]));
      this.waiting.sort((a, b) => costs.get(a)! - costs.get(b)!);
      for (let isFirst = true; this.waiting.length; isFirst = false) {
        const [next] = this.waiting;
        if (costs.get(next)! > MOST || performance.now() > end || (isComing(next) && !isFirst)) break;
        this.serve(this.waiting.shift()!);
      }
      if (!this.waiting.length) return;
      const tooMuch = costs.get(this.waiting[0])! - MOST;
      if (tooMuch > 0) setTimeout(() => this.call(), (tooMuch / PER_SECOND) * 1000);
      else this.call();
    });
  }

  private serve({ payer, answer, done, failed }: Waiting): void {
    const start = performance.now();
    let owes = payer;
    try {
      owes = answer();
      done();
    } catch (error) {
      failed(error);
    }
    const at = performance.now();
    this.spent.set(owes, { cost: this.costOf(owes) + at - start, at });
  }

  private costOf(payer: Payer): number {
    const known = this.spent.get(payer);
    const left = known ? known.cost - ((performance.now() - known.at) / 1000) * PER_SECOND : 0;
    if (left > 0) return left;
    this.spent.delete(payer);
    return 0;
  }
}
