import { timer } from '../engine/Timers';
import { BEST_CART } from './escortRules';

const FIRST_PAUSE = 150;
const LEAST_PAUSE = 40;
const FASTER_STEPS = 10;
const FASTER = 10;
const SLOWER = 20;
const LAST_TURN = 110;

/** A light that runs over the carts and stops at the one that was found. */
export class CartRoll {
  private shown = 0;
  private times = 0;
  private speed = 0;
  private isPassing = false;
  private lowest = 0;
  private goal = 0;
  private done = (): void => {};

  constructor(private readonly show: (quality: number) => void) {}

  /** From the best cart it goes back to the one where it began, so it never stops below that. */
  start(from: number, goal: number, done: () => void): void {
    this.stop();
    this.shown = from;
    this.lowest = from;
    this.goal = Math.max(from, goal);
    this.done = done;
    this.times = 0;
    this.speed = FIRST_PAUSE;
    this.isPassing = false;
    this.step();
  }

  stop(): void {
    timer.clear(this, this.step);
  }

  private step(): void {
    this.times++;
    this.shown = this.shown >= BEST_CART ? this.lowest : this.shown + 1;
    this.show(this.shown);
    const isThere = this.shown === this.goal;
    if (this.times > FASTER_STEPS && this.isPassing && isThere) {
      this.done();
      return;
    }
    if (this.times < FASTER_STEPS) this.speed -= FASTER;
    else {
      this.isPassing ||= isThere;
      this.speed += this.isPassing ? LAST_TURN : SLOWER;
    }
    this.speed = Math.max(LEAST_PAUSE, this.speed);
    timer.once(this.speed, this, this.step);
  }
}
