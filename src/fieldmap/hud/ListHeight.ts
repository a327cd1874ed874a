import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { Tween } from '../../engine/Tween';
import type { UiList } from '../../engine/ui/UiList';

/** Milliseconds in which a list reaches its new height. */
export const FOLDING_MS = 300;

/** Animates the height of a list. */
export class ListHeight {
  /** Direction of the running animation: 1 while the list grows, -1 while it shrinks; 0 without an animation. */
  private direction = 0;

  constructor(private readonly list: UiList) {}

  /**
   * Starts an animation to a new height, and calls `onEnd` after it. Can be called again and again: an animation that
   * already runs in the same direction continues.
   */
  animateTo(height: number, onEnd: () => void): void {
    const direction = Math.sign(height - this.list.height);
    const isAnimationRunning = direction === this.direction;
    if (!direction || isAnimationRunning) return;
    this.stop();
    this.direction = direction;
    const done = Callback.of(this, () => {
      this.direction = 0;
      onEnd();
    });
    Tween.to(this.list, { height }, FOLDING_MS, Ease.linear, done);
  }

  /** Stops the animation. The list keeps its present height. */
  stop(): void {
    this.direction = 0;
    Tween.clearAll(this.list);
  }
}
