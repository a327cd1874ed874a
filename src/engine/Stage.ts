import { Container, type PointData } from 'pixi.js';
import { EventDispatcher } from './EventDispatcher';
import { Input } from './Input';
import { platform } from './Platform';
import { report } from './report';
import { timer } from './Timers';
import { Tween } from './Tween';

interface Ticking {
  /** Called every frame; `elapsed` is the time since the last frame in milliseconds. */
  update(elapsed: number): void;
}

const FRAMES_PER_SECOND = { fast: 60, slow: 30 };

/**
 * The visible area in stage units, and the frame loop.
 * Events: 'resize', 'focus', 'blur', 'visibility', 'keydown', 'keyup' and all pointer events that no node has stopped.
 */
export class Stage extends EventDispatcher {
  readonly root = new Container({ label: 'stage' });
  readonly input = new Input(this);

  designWidth = 1334;
  designHeight = 750;
  width = this.designWidth;
  height = this.designHeight;
  /** Device pixels per stage unit. */
  scale = 1;
  /**
   * Stage units per page pixel. Finger movements are measured in page pixels, so that they work alike at every size of
   * the game.
   */
  pixel = 1;
  scaleMode: 'fixedauto' | 'exactfit' = 'fixedauto';
  screenMode: 'none' | 'horizontal' = 'none';
  /** Whether the game is drawn rotated, with its top to the right, because a phone is held upright. */
  turned = false;
  frameRate: 'fast' | 'slow' = 'fast';
  focused = true;
  shown = true;
  /**
   * Whether frames are drawn. Test pages that need no picture set the global `undrawn`, because drawing is most of
   * their work.
   */
  drawing = !('undrawn' in globalThis);
  /** Duration of the last frame in milliseconds, without an upper limit. */
  lastFrameMs = 1000 / 60;
  /** The text field that the player types in, if any. */
  keyboardFocus: { blur(): void } | null = null;
  /**
   * Whether the player was typing when the last press began. Such a press beside a window only closes the keyboard; the
   * window stays open.
   */
  endsWriting = false;

  private readonly ticking = new Set<Ticking>();
  private lastFrameAt = 0;
  private nextFrameAt = 0;
  private running = false;
  private cursorHook: ((clickable: boolean) => void) | null = null;

  get touches(): PointData[] {
    return this.input.touches;
  }

  /** Starts the game's frames, which then never end. */
  run(): void {
    if (this.running) return;
    this.running = true;
    this.lastFrameAt = 0;
    const frame = (time: number) => {
      platform.requestFrame(frame);
      this.offerFrame(time);
    };
    platform.requestFrame(frame);
  }

  /** Called for every frame that the device offers. Frames beyond `frameRate` are skipped. */
  offerFrame(time: number): void {
    const interval = 1000 / FRAMES_PER_SECOND[this.frameRate];
    // Devices may offer a frame up to a millisecond early.
    const isEarly = time + 1 < this.nextFrameAt;
    if (isEarly) return;
    // A late frame does not delay the next one. After a pause, the missed frames are not made up for.
    this.nextFrameAt = Math.max(this.nextFrameAt + interval, time - interval);
    const isFirstFrame = !this.lastFrameAt;
    const elapsed = isFirstFrame ? interval : time - this.lastFrameAt;
    this.lastFrameAt = time;
    this.frame(elapsed);
  }

  /** Runs one frame: first timers, then tweens, animations and `callLater` calls, last the drawing. */
  frame(elapsed: number): void {
    this.lastFrameMs = elapsed;
    timer._update(elapsed);
    const scaled = elapsed * timer.scale;
    Tween._update(scaled);
    // Loop over a copy. An item that is removed and added again during the loop would otherwise run twice in this
    // frame.
    for (const item of [...this.ticking]) {
      if (!this.ticking.has(item)) continue;
      try {
        item.update(scaled);
      } catch (error) {
        this.ticking.delete(item);
        report('an animation failed', error);
      }
    }
    timer._flush();
    if (this.drawing) platform.render?.(this.root);
    this.input.onFrameDrawn();
  }

  /** Whether a node is on the stage. Nodes of a closed window are not. */
  holds(node: Container): boolean {
    let top = node;
    while (top.parent) top = top.parent;
    return top === this.root;
  }

  addTicking(item: Ticking): void {
    this.ticking.add(item);
  }

  removeTicking(item: Ticking): void {
    this.ticking.delete(item);
  }

  get tickingCount(): number {
    return this.ticking.size;
  }

  /** Fits the stage to a canvas of this size in device pixels. `ratio`: device pixels per page pixel. */
  resize(pixelWidth: number, pixelHeight: number, ratio = 1): void {
    const scaleX = pixelWidth / this.designWidth;
    const scaleY = pixelHeight / this.designHeight;
    this.scale = Math.min(scaleX, scaleY);
    if (this.scaleMode === 'exactfit') {
      // The design size is stretched over the whole canvas.
      this.root.scale.set(scaleX, scaleY);
      this.width = this.designWidth;
      this.height = this.designHeight;
    } else {
      // Nothing is distorted: the stage is wider or higher than the design size.
      this.root.scale.set(this.scale);
      this.width = Math.round(pixelWidth / this.scale);
      this.height = Math.round(pixelHeight / this.scale);
    }
    // Stage units per page pixel.
    this.pixel = ratio / this.scale;
    this.event('resize');
  }

  setFocused(focused: boolean): void {
    if (focused === this.focused) return;
    this.focused = focused;
    this.event(focused ? 'focus' : 'blur');
  }

  setShown(shown: boolean): void {
    if (shown === this.shown) return;
    this.shown = shown;
    this.event('visibility');
  }

  setCursor(clickable: boolean): void {
    this.cursorHook?.(clickable);
  }

  onCursor(hook: (clickable: boolean) => void): void {
    this.cursorHook = hook;
  }
}

export const stage = new Stage();
