import type { Callback } from '../Callback';
import { easeByName } from '../Ease';
import { AdjustFilter } from '../Filters';
import { stage } from '../Stage';
import { timer } from '../Timers';
import { clamp } from '../clamp';
import { keepChanges } from './drawRow';
import type { TransitionData, TransitionKey } from './PackageFormat';
import { packageText } from './UiConfig';
import type { UiComponent } from './UiComponent';
import type { UiObject } from './UiObject';

type Numbers = (number | null)[];

/** A key together with its state in the current round. */
interface Running extends TransitionKey {
  object: UiObject | null;
  /** Whether the property has its final value and needs no further change in this round. */
  done: boolean;
  /** Values of the property when the key began. */
  from: number[] | null;
}

interface Clip {
  playing: boolean;
  frame: number;
}

/** An animation of a component's children, with keys along a time line. */
export class Transition {
  readonly name: string;
  /** Speed of playing; 1 is normal. */
  timeScale = 1;
  playing = false;

  /** Whether the transition started because its component entered the stage, not by a call of `play`. */
  private startedByStage = false;
  private started = false;
  private readonly keys: Running[];
  private readonly hooks = new Map<string, Callback>();
  private onComplete: Callback | undefined;
  /** Position on the time line, in milliseconds. */
  private position = 0;
  private endPosition = 0;
  /** Milliseconds until playing begins. */
  private delayLeft = 0;
  /** Number of rounds including the current one; -1 = endlessly. */
  private roundsLeft = 0;
  private reversed = false;
  /**
   * Position on the time line, in milliseconds, at which playing began. Labels before this position do not run their
   * hooks.
   */
  private passedFrom = 0;
  /**
   * Positions of the children before the first play, without the changes by relations and by the parent's growth
   * (`shift`). 'xy' values are relative to these positions.
   */
  private readonly layoutPositions = new Map<UiObject, [number, number]>();

  constructor(
    private readonly owner: UiComponent,
    private readonly data: TransitionData,
  ) {
    this.name = data.name;
    this.keys = data.keys
      .map((key) => ({
        ...key,
        object: key.target ? (owner.findChild(key.target) as UiObject | null) : owner,
        done: false,
        from: null,
      }))
      .sort((a, b) => a.time - b.time);
    // A component without a parent gets no `stageChanged` when it enters the stage, so check at the end of the frame.
    if (data.auto) timer.callLater(this, this.startOnce);
  }

  /** Length of the transition in seconds. */
  get duration(): number {
    return this.data.duration / 1000;
  }

  /** The keys as defined in the UI package. */
  get keyData(): TransitionKey[] {
    return this.data.keys;
  }

  /** Plays a transition with `auto` whenever its component enters the stage, and stops it when the component leaves. */
  stageChanged(onStage: boolean): void {
    const { auto } = this.data;
    if (!auto) return;
    if (onStage) {
      // `startOnce` does not start the transition a second time.
      this.started = true;
      this.play(undefined, auto.times ?? 1, auto.delay ?? 0);
      // Set last, because `play` resets it.
      this.startedByStage = true;
    } else if (this.startedByStage) {
      this.stop();
    }
  }

  /** `times`: -1 = endlessly. `delay`, `startTime` and `endTime` are in seconds. A running transition starts again. */
  play(complete?: Callback, times = 1, delay = 0, startTime = 0, endTime = -1): void {
    this.begin(complete, times, delay, startTime, endTime, false);
  }

  playReverse(complete?: Callback, times = 1, delay = 0, startTime = 0): void {
    this.begin(complete, times, delay, startTime, -1, true);
  }

  /** Stops and sets the final values, unless `toEnd` is false. The callback of `play` runs only if `callback` is true. */
  stop(toEnd = true, callback = false): void {
    if (!this.playing) return;
    this.playing = false;
    stage.removeTicking(this);
    if (toEnd) this.evaluate(this.reversed ? 0 : this.endPosition, true);
    const { onComplete } = this;
    this.onComplete = undefined;
    if (callback) onComplete?.run();
    // Makes the callback unusable, so that it cannot run later either.
    else onComplete?.recover();
  }

  /** Calls `callback` whenever the transition reaches the label. */
  setHook(label: string, callback: Callback): void {
    this.hooks.set(label, callback);
  }

  clearHooks(): void {
    this.hooks.clear();
  }

  /** Called every frame while the transition plays, with the milliseconds since the last frame. */
  update(elapsed: number): void {
    if (this.owner.isDisposed) {
      stage.removeTicking(this);
      return;
    }
    // An endless transition that started by itself pauses while its component is hidden.
    if (this.roundsLeft < 0 && this.startedByStage && !this.owner.effectivelyVisible) return;
    let step = elapsed * this.timeScale;
    if (this.delayLeft > 0) {
      this.delayLeft -= step;
      if (this.delayLeft > 0) return;
      // The delay ended during this frame: play the rest of the frame.
      step = -this.delayLeft;
      this.delayLeft = 0;
    }
    this.position += this.reversed ? -step : step;
    const isRoundOver = this.reversed ? this.position <= 0 : this.position >= this.endPosition;
    this.evaluate(clamp(this.position, 0, this.endPosition), false);
    // A hook may have stopped the transition.
    if (!isRoundOver || !this.playing) return;
    const isEndless = this.roundsLeft < 0;
    if (isEndless || --this.roundsLeft > 0) {
      this.beginNextRound();
      return;
    }
    stage.removeTicking(this);
    this.finish();
  }

  private beginNextRound(): void {
    this.position = this.reversed ? this.endPosition : 0;
    this.passedFrom = this.position;
    this.resetKeys();
  }

  private finish(): void {
    this.playing = false;
    const { onComplete } = this;
    // Forget the callback first, because it may play the transition again with another one.
    this.onComplete = undefined;
    onComplete?.run();
  }

  /** Starts a transition with `auto` whose component was already on the stage when it was built. */
  private startOnce(): void {
    if (!this.started && !this.owner.isDisposed && this.owner.onStage) this.stageChanged(true);
  }

  /**
   * Plays from `start` to `end` (-1 = the end of the time line). With `reversed`, plays backwards from `start` seconds
   * before the end. `delay`, `start` and `end` are in seconds.
   */
  private begin(
    complete: Callback | undefined,
    times: number,
    delay: number,
    start: number,
    end: number,
    reversed: boolean,
  ): void {
    // `false`: a running transition leaves the children where they are.
    this.stop(false);
    this.startedByStage = false;
    this.savePositions();
    this.onComplete = complete;
    this.roundsLeft = times < 0 ? -1 : Math.max(times, 1);
    this.setRange(start, end, reversed);
    this.delayLeft = delay * 1000;
    this.playing = true;
    this.resetKeys();
    const hasNothingToPlay = reversed ? this.position <= 0 : this.position >= this.endPosition;
    if (hasNothingToPlay) {
      this.evaluate(reversed ? 0 : this.endPosition, true);
      // The callback runs at the end of the frame, never before `play` has returned.
      timer.callLater(this, this.finishAtOnce);
      return;
    }
    if (!this.delayLeft) this.evaluate(this.position, false);
    stage.addTicking(this);
  }

  /** Remembers where the children are in the layout, before the first key moves them. */
  /** Sets where on the time line playing begins and ends. See `begin` for the parameters. */
  private setRange(start: number, end: number, reversed: boolean): void {
    const { duration } = this.data;
    this.reversed = reversed;
    this.endPosition = end >= 0 ? Math.min(end * 1000, duration) : duration;
    this.position = reversed ? this.endPosition - start * 1000 : start * 1000;
    this.passedFrom = reversed ? this.endPosition : this.position;
  }

  private savePositions(): void {
    for (const key of this.keys) if (key.object && key.property === 'xy') this.basePositionOf(key.object);
  }

  private finishAtOnce(): void {
    if (this.playing) this.finish();
  }

  /** The position that the object would have now if no transition had moved it. */
  private basePositionOf(object: UiObject): [number, number] {
    const { shift } = object;
    let layoutPosition = this.layoutPositions.get(object);
    if (!layoutPosition) this.layoutPositions.set(object, (layoutPosition = [object.x - shift.x, object.y - shift.y]));
    return [layoutPosition[0] + shift.x, layoutPosition[1] + shift.y];
  }

  private resetKeys(): void {
    for (const key of this.keys) {
      key.done = false;
      key.from = null;
    }
  }

  /**
   * Gives the children the values that they have at `time`, and runs the hooks of labels that were reached. With
   * `silent`, no hook runs.
   */
  private evaluate(time: number, silent: boolean): void {
    const { keys, reversed } = this;
    for (let i = 0; i < keys.length; i++) {
      const key = keys[reversed ? keys.length - 1 - i : i];
      const length = key.duration ?? 0;
      const hasBegun = reversed ? time <= key.time + length : time >= key.time;
      if (key.done || !hasBegun) continue;
      const progress = this.progressOf(key, time);
      keepChanges(() => this.apply(key, progress));
      const isOver = reversed ? time <= key.time : progress >= 1;
      if (!isOver) continue;
      key.done = true;
      // Playing may have begun behind the label.
      const isLabelReached = reversed || key.time >= this.passedFrom;
      if (key.label && !silent && isLabelReached) this.hooks.get(key.label)?.run();
      // The hook may have stopped the transition.
      if (!this.playing && !silent) return;
    }
  }

  /** How far a key that has begun has changed its property: 0 at the key's start, 1 at its end. */
  private progressOf(key: Running, time: number): number {
    // A key without duration changes its property at once. Backwards, this change is undone.
    if (!key.duration) return this.reversed ? 0 : 1;
    return clamp((time - key.time) / key.duration, 0, 1);
  }

  /** Sets the property of a key; `at` is 0 at the key's start and 1 at its end. */
  private apply(key: Running, at: number): void {
    const { object } = key;
    if (!object || key.property === 'none') return;
    const progress = key.duration ? easeByName(key.ease ?? 'quadOut')(this.repeated(key, at)) : at;
    const finalValue = key.end ?? key.start;
    switch (key.property) {
      case 'visible':
        object.visible = finalValue as boolean;
        return;
      case 'text':
        object.text = packageText(finalValue as string);
        return;
      case 'icon':
        object.icon = finalValue as string;
        return;
      case 'color':
        object.color = mixColors(String(key.start ?? object.color), String(finalValue), progress);
        return;
      case 'clip': {
        const clip = object as unknown as Clip;
        const { frame, playing } = finalValue as Partial<Clip>;
        if (frame !== undefined) clip.frame = frame;
        clip.playing = playing ?? true;
        return;
      }
      case 'transition': {
        const { name, times } = finalValue as { name: string; times?: number };
        (object as UiComponent).findTransition?.(name)?.play(undefined, times ?? 1);
        return;
      }
      case 'filter': {
        const [brightness, contrast, saturation, hue] = this.interpolate(key, () => [0, 0, 0, 0], progress);
        const isChanged = brightness || contrast || saturation || hue;
        object.filters = isChanged ? [new AdjustFilter().adjust(brightness, contrast, saturation, hue)] : null;
        return;
      }
      case 'shake':
        this.shake(object, finalValue as number, progress);
        return;
      default:
        this.applyNumbers(key, object, progress);
    }
  }

  /** Moves an object quickly to and fro around its place, at first by `strength` units, then less and less. */
  private shake(object: UiObject, strength: number, progress: number): void {
    const [x, y] = this.basePositionOf(object);
    const swing = progress < 1 ? strength * (1 - progress) : 0;
    // Different speeds in the two directions make the movement look irregular.
    object.setXY(x + Math.sin(progress * 60) * swing, y + Math.cos(progress * 47) * swing);
  }

  /** Sets a property that consists of numbers to its value between the key's start and end. */
  private applyNumbers(key: Running, object: UiObject, progress: number): void {
    switch (key.property) {
      case 'xy': {
        const basePosition = this.basePositionOf(object);
        const [x, y] = this.interpolate(key, () => [object.x - basePosition[0], object.y - basePosition[1]], progress);
        object.setXY(basePosition[0] + x, basePosition[1] + y);
        break;
      }
      case 'size': {
        const [width, height] = this.interpolate(key, () => [object.width, object.height], progress);
        object.setSize(width, height);
        break;
      }
      case 'scale': {
        const [x, y] = this.interpolate(key, () => [object.scaleX, object.scaleY], progress);
        object.setScale(x, y);
        break;
      }
      case 'pivot': {
        const [x, y] = this.interpolate(key, () => [object.pivotX, object.pivotY], progress);
        object.setPivot(x, y, object.pivotAsAnchor);
        break;
      }
      case 'skew':
        [object.skewX, object.skewY] = this.interpolate(key, () => [object.skewX, object.skewY], progress);
        break;
      case 'alpha':
        [object.alpha] = this.interpolate(key, () => [object.alpha], progress);
        break;
      case 'rotation':
        [object.rotation] = this.interpolate(key, () => [object.rotation], progress);
        break;
    }
  }

  /**
   * Returns the values between the key's start and end values; `at` is 0 at the start and 1 at the end. Numbers that
   * the key leaves out stay as they are.
   */
  private interpolate(key: Running, currentValues: () => number[], progress: number): number[] {
    const start = toNumbers(key.start);
    const end = toNumbers(key.end) ?? start;
    key.from ??= currentValues().map((value, i) => start?.[i] ?? value);
    return key.from.map((from, i) => from + ((end?.[i] ?? from) - from) * progress);
  }

  /** Progress in the current repetition of a key. With `yoyo`, every second repetition runs backwards. */
  private repeated(key: Running, progress: number): number {
    if (!key.repeat) return progress;
    const rounds = progress * (key.repeat + 1);
    const round = Math.min(Math.floor(rounds), key.repeat);
    const roundProgress = rounds - round;
    return key.yoyo && round % 2 ? 1 - roundProgress : roundProgress;
  }
}

function toNumbers(value: unknown): Numbers | null {
  if (value === undefined || value === null) return null;
  return Array.isArray(value) ? (value as Numbers) : [value as number];
}

/** Returns a colour between two others, all written as '#rrggbb'. */
function mixColors(from: string, to: string, progress: number): string {
  const fromBits = parseInt(from.slice(1), 16) || 0;
  const toBits = parseInt(to.slice(1), 16) || 0;
  let mixed = 0;
  for (const shift of [16, 8, 0]) {
    const fromPart = (fromBits >> shift) & 255;
    const toPart = (toBits >> shift) & 255;
    mixed |= Math.round(fromPart + (toPart - fromPart) * progress) << shift;
  }
  return `#${mixed.toString(16).padStart(6, '0')}`;
}
