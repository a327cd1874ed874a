import { timer } from '../engine/Timers';
import { BEST_CART } from './escortRules';

const FIRST_STEP_MS = 150;
const SHORTEST_STEP_MS = 40;
const ACCELERATING_STEPS = 10;
const ACCELERATION_MS = 10;
const DECELERATION_MS = 20;
const LAST_ROUND_DECELERATION_MS = 110;

/** Animation that highlights one cart after another and stops at the cart that the player has got. */
export class CartRoll {
  private shown = 0;
  private steps = 0;
  private stepTime = 0;
  private isPassing = false;
  private firstQuality = 0;
  private goal = 0;
  private done = (): void => {};

  constructor(private readonly show: (quality: number) => void) {}

  /**
   * Starts the animation at the cart `from`. After the best cart it continues with `from` again, so that no worse cart
   * is highlighted.
   */
  start(from: number, goal: number, done: () => void): void {
    this.stop();
    this.shown = from;
    this.firstQuality = from;
    this.goal = Math.max(from, goal);
    this.done = done;
    this.steps = 0;
    this.stepTime = FIRST_STEP_MS;
    this.isPassing = false;
    this.step();
  }

  stop(): void {
    timer.clear(this, this.step);
  }

  private step(): void {
    this.steps++;
    this.shown = this.shown >= BEST_CART ? this.firstQuality : this.shown + 1;
    this.show(this.shown);
    const isThere = this.shown === this.goal;
    if (this.steps > ACCELERATING_STEPS && this.isPassing && isThere) {
      this.done();
      return;
    }
    if (this.steps < ACCELERATING_STEPS) this.stepTime -= ACCELERATION_MS;
    else {
      this.isPassing ||= isThere;
      this.stepTime += this.isPassing ? LAST_ROUND_DECELERATION_MS : DECELERATION_MS;
    }
    this.stepTime = Math.max(SHORTEST_STEP_MS, this.stepTime);
    timer.once(this.stepTime, this, this.step);
  }
}
