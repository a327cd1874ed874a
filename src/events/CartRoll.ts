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
  private shownQuality = 0;
  private stepCount = 0;
  private stepMs = 0;
  /** Whether the highlight has reached the player's new cart once and now makes its last round. */
  private isPassing = false;
  private firstQuality = 0;
  private wonQuality = 0;
  private onEnd = (): void => {};

  constructor(private readonly show: (quality: number) => void) {}

  /** Starts the animation at the player's previous cart (`firstQuality`). `wonQuality`: the cart that he has got. */
  start(firstQuality: number, wonQuality: number, onEnd: () => void): void {
    this.stop();
    this.shownQuality = firstQuality;
    this.firstQuality = firstQuality;
    this.wonQuality = Math.max(firstQuality, wonQuality);
    this.onEnd = onEnd;
    this.stepCount = 0;
    this.stepMs = FIRST_STEP_MS;
    this.isPassing = false;
    this.step();
  }

  stop(): void {
    timer.clear(this, this.step);
  }

  /**
   * Highlights the next cart. The animation speeds up, then slows down until it reaches the cart that the player has
   * got. From there it makes one last, slow round and stops at the same cart.
   */
  private step(): void {
    this.stepCount++;
    this.showNextCart();
    const isAtWonCart = this.shownQuality === this.wonQuality;
    const { isPassing: isLastRound } = this;
    if (isAtWonCart && isLastRound) {
      this.onEnd();
      return;
    }
    const isAccelerating = this.stepCount < ACCELERATING_STEPS;
    if (isAtWonCart && !isAccelerating) this.isPassing = true;
    this.changeSpeed(isAccelerating);
    timer.once(this.stepMs, this, this.step);
  }

  /** After the best cart follows the player's previous one, so that no worse cart is highlighted. */
  private showNextCart(): void {
    this.shownQuality = this.shownQuality >= BEST_CART ? this.firstQuality : this.shownQuality + 1;
    this.show(this.shownQuality);
  }

  private changeSpeed(isAccelerating: boolean): void {
    const deceleration = this.isPassing ? LAST_ROUND_DECELERATION_MS : DECELERATION_MS;
    this.stepMs += isAccelerating ? -ACCELERATION_MS : deceleration;
    this.stepMs = Math.max(SHORTEST_STEP_MS, this.stepMs);
  }
}
