import type { Callback } from '../Callback';
import { easeByName } from '../Ease';
import { AdjustFilter } from '../Filters';
import { stage } from '../Stage';
import { timer } from '../Timers';
import { keepChanges } from './drawRow';
import type { TransitionData, TransitionKey } from './PackageFormat';
import { packageText } from './UiConfig';
import type { UiComponent } from './UiComponent';
import type { UiObject } from './UiObject';

type Numbers = (number | null)[];

interface Running extends TransitionKey {
  object: UiObject | null;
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
  private complete: Callback | undefined;
  private time = 0;
  private end = 0;
  private delayLeft = 0;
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
  private readonly firstPositions = new Map<UiObject, [number, number]>();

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
      this.started = true;
      this.play(undefined, auto.times ?? 1, auto.delay ?? 0);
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

  /** Stops and sets the final values, unless `toEnd` is false. `complete` runs only if `callback` is true. */
  stop(toEnd = true, callback = false): void {
    if (!this.playing) return;
    this.playing = false;
    stage.removeTicking(this);
    if (toEnd) this.evaluate(this.reversed ? 0 : this.end, true);
    const { complete } = this;
    this.complete = undefined;
    if (callback) complete?.run();
    else complete?.recover();
  }

  /** Calls `callback` whenever the transition reaches the label. */
  setHook(label: string, callback: Callback): void {
    this.hooks.set(label, callback);
  }

  clearHooks(): void {
    this.hooks.clear();
  }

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
      step = -this.delayLeft;
      this.delayLeft = 0;
    }
    this.time += this.reversed ? -step : step;
    const over = this.reversed ? this.time <= 0 : this.time >= this.end;
    this.evaluate(Math.max(0, Math.min(this.time, this.end)), false);
    if (!over || !this.playing) return;
    if (this.roundsLeft < 0 || --this.roundsLeft > 0) {
      this.time = this.reversed ? this.end : 0;
      this.passedFrom = this.time;
      this.rewind();
      return;
    }
    this.playing = false;
    stage.removeTicking(this);
    const { complete } = this;
    this.complete = undefined;
    complete?.run();
  }

  private startOnce(): void {
    if (!this.started && !this.owner.isDisposed && this.owner.onStage) this.stageChanged(true);
  }

  private begin(
    complete: Callback | undefined,
    times: number,
    delay: number,
    start: number,
    end: number,
    reversed: boolean,
  ): void {
    this.stop(false);
    this.startedByStage = false;
    for (const key of this.keys) {
      if (key.object && key.property === 'xy') this.basePositionOf(key.object);
    }
    this.complete = complete;
    this.roundsLeft = times < 0 ? -1 : Math.max(times, 1);
    this.reversed = reversed;
    this.end = end >= 0 ? Math.min(end * 1000, this.data.duration) : this.data.duration;
    this.time = reversed ? this.end - start * 1000 : start * 1000;
    this.delayLeft = delay * 1000;
    this.playing = true;
    this.rewind();
    this.passedFrom = reversed ? this.end : this.time;
    if (reversed ? this.time <= 0 : this.time >= this.end) {
      this.evaluate(reversed ? 0 : this.end, true);
      timer.callLater(this, this.finishAtOnce);
      return;
    }
    if (!this.delayLeft) this.evaluate(this.time, false);
    stage.addTicking(this);
  }

  private finishAtOnce(): void {
    if (!this.playing) return;
    this.playing = false;
    const { complete } = this;
    this.complete = undefined;
    complete?.run();
  }

  /** The position that the object would have now if no transition had moved it. */
  private basePositionOf(object: UiObject): [number, number] {
    const { shift } = object;
    let rest = this.firstPositions.get(object);
    if (!rest) this.firstPositions.set(object, (rest = [object.x - shift.x, object.y - shift.y]));
    return [rest[0] + shift.x, rest[1] + shift.y];
  }

  private rewind(): void {
    for (const key of this.keys) {
      key.done = false;
      key.from = null;
    }
  }

  private evaluate(time: number, silent: boolean): void {
    const { keys, reversed } = this;
    for (let i = 0; i < keys.length; i++) {
      const key = keys[reversed ? keys.length - 1 - i : i];
      if (key.done) continue;
      const length = key.duration ?? 0;
      if (reversed ? time > key.time + length : time < key.time) continue;
      const raw = length ? Math.min(Math.max((time - key.time) / length, 0), 1) : 1;
      keepChanges(() => this.apply(key, reversed && !length ? 0 : raw));
      const passed = reversed ? time <= key.time : raw >= 1;
      if (!passed) continue;
      key.done = true;
      if (key.label && !silent && (reversed || key.time >= this.passedFrom)) this.hooks.get(key.label)?.run();
      if (!this.playing && !silent) return;
    }
  }

  private apply(key: Running, at: number): void {
    const { object } = key;
    if (!object || key.property === 'none') return;
    const eased = key.duration ? easeByName(key.ease ?? 'quadOut')(this.repeated(key, at)) : at;
    switch (key.property) {
      case 'visible':
        object.visible = (key.end ?? key.start) as boolean;
        return;
      case 'text':
        object.text = packageText((key.end ?? key.start) as string);
        return;
      case 'icon':
        object.icon = (key.end ?? key.start) as string;
        return;
      case 'color':
        object.color = mixColors(String(key.start ?? object.color), String(key.end ?? key.start), eased);
        return;
      case 'clip': {
        const clip = object as unknown as Clip;
        const value = (key.end ?? key.start) as Partial<Clip>;
        if (value.frame !== undefined) clip.frame = value.frame;
        clip.playing = value.playing ?? true;
        return;
      }
      case 'transition': {
        const value = (key.end ?? key.start) as { name: string; times?: number };
        (object as UiComponent).findTransition?.(value.name)?.play(undefined, value.times ?? 1);
        return;
      }
      case 'filter': {
        const [b, c, s, h] = this.numbers(key, () => [0, 0, 0, 0], eased);
        object.filters = b || c || s || h ? [new AdjustFilter().adjust(b, c, s, h)] : null;
        return;
      }
      case 'shake': {
        const strength = (key.end ?? key.start) as number;
        const [x, y] = this.basePositionOf(object);
        const swing = eased < 1 ? strength * (1 - eased) : 0;
        object.setXY(x + Math.sin(eased * 60) * swing, y + Math.cos(eased * 47) * swing);
        return;
      }
      default:
        this.applyNumbers(key, object, eased);
    }
  }

  private applyNumbers(key: Running, object: UiObject, eased: number): void {
    switch (key.property) {
      case 'xy': {
        const rest = this.basePositionOf(object);
        const [x, y] = this.numbers(key, () => [object.x - rest[0], object.y - rest[1]], eased);
        object.setXY(rest[0] + x, rest[1] + y);
        break;
      }
      case 'size': {
        const [w, h] = this.numbers(key, () => [object.width, object.height], eased);
        object.setSize(w, h);
        break;
      }
      case 'scale': {
        const [x, y] = this.numbers(key, () => [object.scaleX, object.scaleY], eased);
        object.setScale(x, y);
        break;
      }
      case 'pivot': {
        const [x, y] = this.numbers(key, () => [object.pivotX, object.pivotY], eased);
        object.setPivot(x, y, object.pivotAsAnchor);
        break;
      }
      case 'skew':
        [object.skewX, object.skewY] = this.numbers(key, () => [object.skewX, object.skewY], eased);
        break;
      case 'alpha':
        [object.alpha] = this.numbers(key, () => [object.alpha], eased);
        break;
      case 'rotation':
        [object.rotation] = this.numbers(key, () => [object.rotation], eased);
        break;
    }
  }

  /**
   * Returns the values between the key's start and end values; `at` is 0 at the start and 1 at the end. Numbers that
   * the key leaves out stay as they are.
   */
  private numbers(key: Running, now: () => number[], at: number): number[] {
    const list = (value: unknown) =>
      value === undefined || value === null ? null : Array.isArray(value) ? (value as Numbers) : [value as number];
    const start = list(key.start);
    const end = list(key.end) ?? start;
    key.from ??= now().map((value, i) => start?.[i] ?? value);
    return key.from.map((from, i) =>
      key.end === undefined ? (start?.[i] ?? from) : from + ((end?.[i] ?? from) - from) * at,
    );
  }

  private repeated(key: Running, at: number): number {
    if (!key.repeat) return at;
    const rounds = at * (key.repeat + 1);
    const round = Math.min(Math.floor(rounds), key.repeat);
    const inRound = rounds - round;
    return key.yoyo && round % 2 ? 1 - inRound : inRound;
  }
}

function mixColors(from: string, to: string, at: number): string {
  const a = parseInt(from.slice(1), 16) || 0;
  const b = parseInt(to.slice(1), 16) || 0;
  let out = 0;
  for (const shift of [16, 8, 0]) {
    const x = (a >> shift) & 255;
    const y = (b >> shift) & 255;
    out |= Math.round(x + (y - x) * at) << shift;
  }
  return `#${out.toString(16).padStart(6, '0')}`;
}
