import type { Callback } from './Callback';
import { Ease, type EaseFn } from './Ease';
import { report } from './report';

type Values = Record<string, number>;
type Target = any;

/**
 * Changes numeric properties of an object over time. The start values are read after the delay.
 * Several tweens of one target run together. If the target is destroyed, its tweens end without calling `complete`.
 */
export class Tween {
  private static running: Tween[] = [];

  /** Called each time the tween has changed the properties. */
  onUpdate?: () => void;

  private elapsed = 0;
  private start: Values | null = null;
  private active = true;

  private constructor(
    private readonly target: Target,
    private readonly end: Values,
    private readonly duration: number,
    private readonly ease: EaseFn,
    private readonly complete: Callback | undefined,
    private readonly delay: number,
  ) {
    Tween.running.push(this);
  }

  /** Moves properties of the target to the given values within `ms` milliseconds, after a delay of `delay`. */
  static to(
    target: Target,
    values: Values,
    ms: number,
    ease: EaseFn = Ease.linear,
    complete?: Callback,
    delay = 0,
  ): Tween {
    return new Tween(target, { ...values }, ms, ease, complete, delay);
  }

  /** Sets the given values, then moves back to the values that the target had before the call. */
  static from(
    target: Target,
    values: Values,
    ms: number,
    ease: EaseFn = Ease.linear,
    complete?: Callback,
    delay = 0,
  ): Tween {
    const end: Values = {};
    for (const key in values) {
      end[key] = target[key];
      target[key] = values[key];
    }
    return new Tween(target, end, ms, ease, complete, delay);
  }

  /** Ends all tweens of a target. Its properties keep their current values, and `complete` is not called. */
  static clearAll(target: Target): void {
    for (const tween of Tween.running) if (tween.target === target) tween.active = false;
  }

  static has(target: Target): boolean {
    return Tween.running.some((tween) => tween.active && tween.target === target);
  }

  static get count(): number {
    return Tween.running.reduce((sum, tween) => sum + (tween.active ? 1 : 0), 0);
  }

  /** Called by the frame loop. `elapsed` is in milliseconds. */
  static _update(elapsed: number): void {
    const running = Tween.running;
    if (!running.length) return;
    for (let i = 0, end = running.length; i < end; i++) if (running[i].active) running[i].step(elapsed);
    Tween.running = Tween.running.filter((tween) => tween.active);
  }

  get running(): boolean {
    return this.active;
  }

  clear(): void {
    this.active = false;
  }

  private currentValues(): Values {
    const values: Values = {};
    for (const key in this.end) values[key] = Number(this.target[key]) || 0;
    return values;
  }

  /** Changes the target's properties to their values after `elapsed` more milliseconds. */
  private step(elapsed: number): void {
    const { target, end } = this;
    if (target.destroyed || target.isDisposed) {
      this.active = false;
      return;
    }

    this.elapsed += elapsed;
    const time = this.elapsed - this.delay;
    if (time < 0) return;
    this.start ??= this.currentValues();
    const isDone = time >= this.duration;
    const share = isDone ? 1 : this.ease(time / this.duration);

    try {
      // At the end, the exact values are set, without the rounding errors of a calculation.
      for (const key in end) target[key] = isDone ? end[key] : this.start[key] + (end[key] - this.start[key]) * share;
      this.onUpdate?.();
      // `onUpdate` may have ended this tween.
      if (!isDone || !this.active) return;
      this.active = false;
      this.complete?.run();
    } catch (error) {
      this.active = false;
      report('a tween failed', error);
    }
  }
}
