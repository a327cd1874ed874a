import type { Callback } from '../../engine/Callback';
import { platform } from '../../engine/Platform';
import { Pool } from '../../engine/Pool';
import { BattleTimer } from './BattleTimer';

/** `t` elapsed ms, `b` start value, `c` change, `d` duration in ms. */
type BattleEase = (t: number, b: number, c: number, d: number) => number;

type Target = any;

interface TweenProps {
  [property: string]: unknown;
  ease?: BattleEase;
  complete?: Callback;
  update?: Callback;
}

/** Whether the properties change "to" the given values, or "from" these values back to their current ones. */
type Direction = 'to' | 'from';

/**
 * The arguments of `to` and `from`. `delay` is in ms, as is `duration`. `replace` ends the target's other tweens.
 */
type TweenArguments = [
  target: Target,
  props: TweenProps,
  duration: number,
  ease?: BattleEase | null,
  complete?: Callback | null,
  delay?: number,
  replace?: boolean,
];

const POOL_KEY = 'battleTween';
const clock = BattleTimer._instance;

/**
 * Changes numeric properties over time. Uses the battle's timer, so it pauses while a connect skill (a reaction to a
 * buff on an enemy) is shown.
 *
 * `create` prepares each change. After its delay, `begin` reads the first values, and `frame` sets the current ones
 * until `complete` ends the change or repeats it.
 */
export class BattleTween {
  /** The tweens of each target that have not ended. */
  private static readonly battleTweenMap = new Map<object, BattleTween[]>();

  update: Callback | null = null;
  /** Number of repetitions; 0 repeats forever. */
  repeat = 1;

  // The change, as `create` has got it
  /** Null while the tween is not in use. */
  private _target: Target = null;
  private _duration = 0;
  private _ease: BattleEase = BattleTween.easeNone;
  private _complete: Callback | null = null;
  private _delay = 0;
  /** Whether the tween returns to the pool at its end. */
  private _usedPool = false;

  // Its progress
  /** Arguments of `begin` while the tween waits for the end of its delay; null after it has begun. */
  private _delayParam: [target: Target, props: TweenProps, direction: Direction] | null = null;
  /** The changing properties. `begin` adds them. */
  private _props: [name: string, start: number, change: number][] = [];
  /** When the delay began, in ms of the device's clock. */
  private _startTimer = 0;
  /** Where `resume` continues: the value of `elapsed` at the last frame, or at a pause during the delay (negative). */
  private _usedTimer = 0;
  /** Number of finished repetitions. */
  private _count = 0;

  static easeNone(t: number, b: number, c: number, d: number): number {
    return (c * t) / d + b;
  }

  /** Changes properties of a target from their current values to the given ones. */
  static to(...tween: TweenArguments): BattleTween {
    return Pool.take(POOL_KEY, () => new BattleTween()).create('to', true, tween);
  }

  /** Lets properties of a target jump to the given values, from where they change back to their current ones. */
  static from(...tween: TweenArguments): BattleTween {
    return Pool.take(POOL_KEY, () => new BattleTween()).create('from', true, tween);
  }

  /** Like the static `to`, but uses this tween again. Its owner keeps it, so it does not return to the pool. */
  to(...tween: TweenArguments): this {
    return this.create('to', false, tween);
  }

  /** Like the static `from`, but uses this tween again. */
  from(...tween: TweenArguments): this {
    return this.create('from', false, tween);
  }

  // The course of a change

  /** Prepares this instance for a new change and starts it, or lets it wait for its delay. */
  private create(
    direction: Direction,
    returnsToPool: boolean,
    [target, props, duration, ease, complete, delay = 0, replace = false]: TweenArguments,
  ): this {
    if (!target) throw new Error('BattleTween:target is null');
    if (this._target) this.clear();
    this._target = target;
    this._duration = duration;
    this._ease = ease ?? props.ease ?? BattleTween.easeNone;
    this._complete = complete ?? props.complete ?? null;
    this.update = props.update ?? null;
    this._delay = delay;
    this._usedPool = returnsToPool;

    this._delayParam = [target, props, direction];
    this._props = [];
    this._startTimer = platform.now();
    this._usedTimer = 0;
    this._count = 0;

    if (replace) BattleTween.clearAll(target);
    const tweensOfTarget = BattleTween.battleTweenMap.get(target);
    if (tweensOfTarget) tweensOfTarget.push(this);
    else BattleTween.battleTweenMap.set(target, [this]);
    if (delay > 0) clock.once(delay, this, this.begin);
    else this.begin();
    return this;
  }

  /**
   * Begins the change when the delay has passed. Other tweens may have changed the target's current values during the
   * delay, so they are read only now.
   */
  private begin(): void {
    const [target, props, direction] = this._delayParam!;
    this._delayParam = null;
    if (target.destroyed) {
      this.clear();
      return;
    }
    for (const [name, givenValue] of Object.entries(props)) {
      const currentValue = target[name];
      // `ease`, `complete` and `update` are no properties of the target.
      if (typeof currentValue !== 'number' || typeof givenValue !== 'number') continue;
      const [start, end] = direction === 'to' ? [currentValue, givenValue] : [givenValue, currentValue];
      this._props.push([name, start, end - start]);
      if (direction === 'from') target[name] = start;
    }
    this.beginLoop();
  }

  private beginLoop(): void {
    clock.frameLoop(1, this, this.frame);
  }

  /** Ms of the change that have passed; negative during the delay. */
  private get elapsed(): number {
    return platform.now() - this._startTimer - this._delay;
  }

  /** Sets the properties to their values for the current time. */
  private frame(): void {
    const target = this._target;
    if (!target) return;
    if (target.destroyed) {
      BattleTween.clearAll(target);
      return;
    }
    const { elapsed } = this;
    this._usedTimer = elapsed;
    if (elapsed < 0) return;
    if (elapsed >= this._duration) {
      this.complete();
      return;
    }
    const progress = this._ease(elapsed, 0, 1, this._duration);
    for (const [name, start, change] of this._props) target[name] = start + progress * change;
    this.update?.run();
  }

  /** Sets the final values at once, and then begins the next repetition or ends. */
  complete(): void {
    const target = this._target;
    if (!target) return;
    // Begins now if the tween still waits for the end of its delay. `begin` releases a destroyed target.
    clock.runTimer(this, this.begin);
    const isTargetDestroyed = this._target !== target;
    if (isTargetDestroyed) return;
    for (const [name, start, change] of this._props) target[name] = start + change;
    this.update?.run();
    this._count++;
    const repeatsForever = this.repeat === 0;
    if (repeatsForever || this._count < this.repeat) {
      this.restart();
      return;
    }
    // `clear` removes the callback, so it is read before.
    const onComplete = this._complete;
    this.clear();
    onComplete?.run();
  }

  /** Sets the properties back to their first values and repeats the change, including its delay. */
  restart(): void {
    this.stopTimers();
    this._usedTimer = 0;
    this._startTimer = platform.now();
    for (const [name, start] of this._props) this._target[name] = start;
    // `begin` reads the first values of the properties, so it runs only once.
    const hasBegun = !this._delayParam;
    clock.once(this._delay, this, hasBegun ? this.beginLoop : this.begin);
  }

  // Pausing and jumping

  /** Stops until `resume`. */
  pause(): void {
    this.stopTimers();
    // After the delay, `frame` has already stored where to continue.
    const { elapsed } = this;
    const isInDelay = elapsed < 0;
    if (isInDelay) this._usedTimer = elapsed;
  }

  private stopTimers(): void {
    clock.clear(this, this.frame);
    clock.clear(this, this.begin);
    clock.clear(this, this.beginLoop);
  }

  resume(): void {
    if (this._usedTimer >= this._duration) return;
    this._startTimer = platform.now() - this._usedTimer - this._delay;
    const remainingDelay = -this._usedTimer;
    if (this._delayParam) clock.once(remainingDelay, this, this.begin);
    else this.beginLoop();
  }

  set progress(fraction: number) {
    this._startTimer = platform.now() - this._delay - fraction * this._duration;
  }

  setStartTime(ms: number): void {
    this._startTimer = ms;
  }

  // Ending without the final values and callbacks: `clearAll` for a target, `clear` for a tween, and `recover` for a
  // tween that its owner has kept and now returns to the pool

  /** Ends all tweens of a target. */
  static clearAll(target: Target): void {
    const tweens = BattleTween.battleTweenMap.get(target);
    if (!tweens) return;
    BattleTween.battleTweenMap.delete(target);
    for (const tween of tweens) tween.reset();
  }

  static clear(tween: BattleTween): void {
    tween.clear();
  }

  /** Ends this tween. */
  clear(): void {
    const { _target: target } = this;
    if (!target) return;
    const otherTweens = (BattleTween.battleTweenMap.get(target) ?? []).filter((other) => other !== this);
    if (otherTweens.length) BattleTween.battleTweenMap.set(target, otherTweens);
    else BattleTween.battleTweenMap.delete(target);
    this.reset();
  }

  recover(): void {
    this._usedPool = true;
    if (this._target) this.clear();
    else this.reset();
  }

  /** Makes the tween unused. Instances from the pool return to it. */
  private reset(): void {
    this.stopTimers();
    this._complete = null;
    this._target = null;
    this._ease = BattleTween.easeNone;
    this._props = [];
    this._delayParam = null;
    this.repeat = 1;
    if (!this._usedPool) return;
    this.update = null;
    Pool.recover(POOL_KEY, this);
  }
}
