import type { Callback } from '../Callback';
import { easeByName } from '../Ease';
import { AdjustFilter } from '../Filters';
import { stage } from '../Stage';
import { timer } from '../Timers';
import { clamp } from '../clamp';
import { withoutRecording } from './drawRow';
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

/** The part of the time line that is played. */
interface Range {
  /** Seconds after the beginning of the time line; if `reversed`, seconds before its end. */
  start: number;
  /** In seconds; -1 = the end of the time line. */
  end: number;
  /** Whether the part is played backwards. */
  reversed: boolean;
}

interface NumberProperty {
  read(object: UiObject): number[];
  write(object: UiObject, values: number[]): void;
}

/** Properties that consist of numbers, except for the position. */
const NUMBER_PROPERTIES: Partial<Record<TransitionKey['property'], NumberProperty>> = {
  size: {
    read: ({ width, height }) => [width, height],
    write: (object, [width, height]) => object.setSize(width, height),
  },
  scale: {
    read: ({ scaleX, scaleY }) => [scaleX, scaleY],
    write: (object, [x, y]) => object.setScale(x, y),
  },
  pivot: {
    read: ({ pivotX, pivotY }) => [pivotX, pivotY],
    write: (object, [x, y]) => object.setPivot(x, y, object.pivotAsAnchor),
  },
  skew: {
    read: ({ skewX, skewY }) => [skewX, skewY],
    write: (object, [x, y]) => {
      object.skewX = x;
      object.skewY = y;
    },
  },
  alpha: { read: ({ alpha }) => [alpha], write: (object, [alpha]) => (object.alpha = alpha) },
  rotation: { read: ({ rotation }) => [rotation], write: (object, [rotation]) => (object.rotation = rotation) },
};

/**
 * An animation of a component's children, with keys along a time line. A key changes one property of one child, from
 * its own time on and for its duration.
 *
 * `play` and `playReverse` start the transition (`begin`). Then `update` runs every frame and moves the position on the
 * time line. `evaluate` gives the children the values for this position (`apply`), and runs the hooks of the labels
 * that were passed.
 */
export class Transition {
  readonly name: string;
  /** Speed of playing; 1 is normal. */
  timeScale = 1;
  playing = false;

  /** Whether the transition started because its component entered the stage, not by a call of `play`. */
  private startedByStage = false;
  private started = false;
  private readonly keys: Running[];
  /** The keys in the order in which the current play reaches them. */
  private keysInOrder: Running[] = [];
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
    } else if (this.startedByStage) this.stop();
  }

  /** Starts a transition with `auto` whose component was already on the stage when it was built. */
  private startOnce(): void {
    if (!this.started && !this.owner.isDisposed && this.owner.onStage) this.stageChanged(true);
  }

  /** `times`: -1 = endlessly. `delay`, `startTime` and `endTime` are in seconds. A running transition starts again. */
  play(complete?: Callback, times = 1, delay = 0, startTime = 0, endTime = -1): void {
    this.begin(complete, times, delay, { start: startTime, end: endTime, reversed: false });
  }

  /** Plays the transition from its beginning, again and again until it is stopped. */
  repeat(): void {
    this.play(undefined, -1);
  }

  playReverse(complete?: Callback, times = 1, delay = 0, startTime = 0): void {
    this.begin(complete, times, delay, { start: startTime, end: -1, reversed: true });
  }

  /** Stops and sets the final values, unless `toEnd` is false. The callback of `play` runs only if `callback` is true. */
  stop(toEnd = true, callback = false): void {
    if (!this.playing) return;
    this.playing = false;
    stage.removeTicking(this);
    if (toEnd) this.setFinalValues();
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

  /** Plays a part of the time line `times` times (-1 = endlessly), after a delay of `delay` seconds. */
  private begin(complete: Callback | undefined, times: number, delay: number, { start, end, reversed }: Range): void {
    // `false`: a running transition leaves the children where they are.
    this.stop(false);
    this.startedByStage = false;
    // Stores where the children are in the layout, before the first key moves them.
    for (const key of this.keys) if (key.object && key.property === 'xy') this.basePositionOf(key.object);

    this.onComplete = complete;
    this.roundsLeft = times < 0 ? -1 : Math.max(times, 1);
    this.reversed = reversed;
    this.keysInOrder = reversed ? [...this.keys].reverse() : this.keys;
    const { duration } = this.data;
    this.endPosition = end >= 0 ? Math.min(end * 1000, duration) : duration;
    this.position = reversed ? this.endPosition - start * 1000 : start * 1000;
    this.passedFrom = reversed ? this.endPosition : this.position;
    this.delayLeft = delay * 1000;
    this.playing = true;
    this.resetKeys();

    const hasNothingToPlay = this.isAtEnd;
    if (hasNothingToPlay) {
      this.setFinalValues();
      // The callback runs at the end of the frame, never before `play` has returned.
      timer.callLater(this, this.finishAtOnce);
      return;
    }
    if (!this.delayLeft) this.evaluate(this.position);
    // Calls `update` every frame.
    stage.addTicking(this);
  }

  private finishAtOnce(): void {
    if (this.playing) this.finish();
  }

  /** Called every frame while the transition plays, with the milliseconds since the last frame. */
  update(elapsed: number): void {
    if (this.owner.isDisposed) {
      stage.removeTicking(this);
      return;
    }
    // An endless transition that started by itself pauses while its component is hidden.
    if (this.roundsLeft < 0 && this.startedByStage && !this.owner.effectivelyVisible) return;
    const step = elapsed * this.timeScale;
    if (this.delayLeft > step) {
      this.delayLeft -= step;
      return;
    }
    // If the delay ends during this frame, the rest of the frame is played.
    const stepAfterDelay = step - Math.max(this.delayLeft, 0);
    this.delayLeft = 0;

    this.position += this.reversed ? -stepAfterDelay : stepAfterDelay;
    const isRoundOver = this.isAtEnd;
    this.evaluate(clamp(this.position, 0, this.endPosition));
    // A hook may have stopped the transition.
    if (!isRoundOver || !this.playing) return;

    const isEndless = this.roundsLeft < 0;
    if (!isEndless) this.roundsLeft--;
    const hasNextRound = isEndless || this.roundsLeft > 0;
    if (hasNextRound) {
      this.position = this.reversed ? this.endPosition : 0;
      this.passedFrom = this.position;
      this.resetKeys();
    } else {
      stage.removeTicking(this);
      this.finish();
    }
  }

  private get isAtEnd(): boolean {
    return this.reversed ? this.position <= 0 : this.position >= this.endPosition;
  }

  private finish(): void {
    this.playing = false;
    const { onComplete } = this;
    // Forget the callback first, because it may play the transition again with another one.
    this.onComplete = undefined;
    onComplete?.run();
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

  /** Gives the children the values that they have when playing ends. Runs no hooks. */
  private setFinalValues(): void {
    const silent = true;
    this.evaluate(this.reversed ? 0 : this.endPosition, silent);
  }

  /**
   * Gives the children the values that they have at `time`. When a key is over, the hook of its label runs, unless
   * `silent` is true.
   */
  private evaluate(time: number, silent = false): void {
    for (const key of this.keysInOrder) {
      if (key.done) continue;
      const { time: start, duration = 0, label } = key;
      // Backwards, the end of a key is reached first.
      const hasBegun = this.reversed ? time <= start + duration : time >= start;
      if (!hasBegun) continue;
      // A key without duration changes its property at once. Backwards, this change is undone.
      const progressAtOnce = this.reversed ? 0 : 1;
      const progress = duration ? clamp((time - start) / duration, 0, 1) : progressAtOnce;
      withoutRecording(() => this.apply(key, progress));

      const isKeyOver = this.reversed ? time <= start : progress >= 1;
      if (!isKeyOver) continue;
      key.done = true;
      if (silent) continue;
      // Playing may have begun behind the label.
      const isLabelSkipped = !this.reversed && start < this.passedFrom;
      if (label && !isLabelSkipped) this.hooks.get(label)?.run();
      // The hook may have stopped the transition.
      if (!this.playing) return;
    }
  }

  /**
   * Sets the property of a key. Texts, pictures and the like get their value as soon as the key begins, all other
   * properties change gradually. `share` says how much of the key's duration is over: from 0 to 1.
   */
  private apply(key: Running, share: number): void {
    const { object } = key;
    if (!object || key.property === 'none') return;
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
      case 'clip':
        playClip(object as unknown as Clip, finalValue as Partial<Clip>);
        return;
      case 'transition':
        playTransition(object as UiComponent, finalValue as { name: string; times?: number });
        return;
      default:
        this.applyGradually(key, object, easedProgress(key, share));
    }
  }

  /** Sets a property to a value between the key's start and end: `progress` is 0 at the start and 1 at the end. */
  private applyGradually(key: Running, object: UiObject, progress: number): void {
    const finalValue = key.end ?? key.start;
    switch (key.property) {
      case 'color':
        object.color = mixColors(String(key.start ?? object.color), String(finalValue), progress);
        return;
      case 'filter': {
        const noChange = () => [0, 0, 0, 0];
        setFilter(object, interpolate(key, noChange, progress));
        return;
      }
      case 'shake':
        this.shake(object, finalValue as number, progress);
        return;
      case 'xy': {
        // The positions in keys are relative to the object's place in the layout.
        const [layoutX, layoutY] = this.basePositionOf(object);
        const [x, y] = interpolate(key, () => [object.x - layoutX, object.y - layoutY], progress);
        object.setXY(layoutX + x, layoutY + y);
        return;
      }
      default: {
        const property = NUMBER_PROPERTIES[key.property];
        property?.write(
          object,
          interpolate(key, () => property.read(object), progress),
        );
      }
    }
  }

  /** Moves an object quickly to and fro around its place, at first by `strength` units, then less and less. */
  private shake(object: UiObject, strength: number, progress: number): void {
    const [x, y] = this.basePositionOf(object);
    const swing = progress < 1 ? strength * (1 - progress) : 0;
    // Different speeds in the two directions make the movement look irregular.
    object.setXY(x + Math.sin(progress * 60) * swing, y + Math.cos(progress * 47) * swing);
  }
}

/** How far the value of a key has changed, from 0 to 1, when `share` of the key's duration is over. */
function easedProgress({ duration, ease, repeat, yoyo }: Running, share: number): number {
  if (!duration) return share;
  const easing = easeByName(ease ?? 'quadOut');
  if (!repeat) return easing(share);
  const rounds = share * (repeat + 1);
  const round = Math.min(Math.floor(rounds), repeat);
  const roundShare = rounds - round;
  // With `yoyo`, every second repetition runs backwards.
  return easing(yoyo && round % 2 ? 1 - roundShare : roundShare);
}

/**
 * Returns the values between the key's start and end values. Numbers that the key leaves out stay as they are:
 * `currentValues` returns them when the key begins.
 */
function interpolate(key: Running, currentValues: () => number[], progress: number): number[] {
  const start = toNumbers(key.start);
  const end = toNumbers(key.end) ?? start;
  key.from ??= currentValues().map((value, i) => start?.[i] ?? value);
  return key.from.map((from, i) => from + ((end?.[i] ?? from) - from) * progress);
}

function playClip(clip: Clip, { frame, playing = true }: Partial<Clip>): void {
  if (frame !== undefined) clip.frame = frame;
  clip.playing = playing;
}

function playTransition(component: UiComponent, { name, times = 1 }: { name: string; times?: number }): void {
  component.findTransition?.(name)?.play(undefined, times);
}

function setFilter(object: UiObject, [brightness, contrast, saturation, hue]: number[]): void {
  const isChanged = brightness || contrast || saturation || hue;
  object.filters = isChanged ? [new AdjustFilter().adjust(brightness, contrast, saturation, hue)] : null;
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
