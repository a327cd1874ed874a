import { Container, type PointData } from 'pixi.js';
import { EventDispatcher } from './EventDispatcher';
import { Input } from './Input';
import { platform } from './Platform';
import { report } from './report';
import { timer } from './Timers';
import { Tween } from './Tween';

interface Ticking {
  /** `elapsed` milliseconds have passed. */
  update(elapsed: number): void;
}

const FRAMES_PER_SECOND = { fast: 60, slow: 30 };

/**
 * The visible area in stage units and the frame loop.
 * Events: 'resize', 'focus', 'blur', 'visibility', 'keydown', 'keyup' and the pointer events that nobody stopped.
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
  /** Stage units in a pixel of the page. How far a finger slips is measured in those, however small the game is drawn. */
  pixel = 1;
  scaleMode: 'fixedauto' | 'exactfit' = 'fixedauto';
  screenMode: 'none' | 'horizontal' = 'none';
  /** The phone is held upright: the picture lies on its side, its top to the right. */
  turned = false;
  frameRate: 'fast' | 'slow' = 'fast';
  focused = true;
  shown = true;
  /** Pages of tests set `undrawn` where nobody looks at a picture: drawing is most of their work. */
  drawing = !('undrawn' in globalThis);
  /** How long the last frame took, also when that was very long. */
  lastFrameMs = 1000 / 60;
  /** A text field that the player writes in, with a way to leave it. */
  keyboardFocus: { blur(): void } | null = null;
  /** The last press began while the player wrote: beside a window it only puts the keyboard away. */
  endsWriting = false;

  private readonly ticking = new Set<Ticking>();
  private last = 0;
  private next = 0;
  private running = false;
  private cursorHook: ((clickable: boolean) => void) | null = null;

  get touches(): PointData[] {
    return this.input.touches;
  }

  run(): void {
    if (this.running) return;
    this.running = true;
    this.last = 0;
    const frame = (time: number) => {
      platform.requestFrame(frame);
      this.offerFrame(time);
    };
    platform.requestFrame(frame);
  }

  /** The device offers a frame; faster screens than the game's rate are skipped now and then. */
  offerFrame(time: number): void {
    const interval = 1000 / FRAMES_PER_SECOND[this.frameRate];
    if (time + 1 < this.next) return;
    this.next = Math.max(this.next + interval, time - interval);
    const elapsed = this.last ? time - this.last : interval;
    this.last = time;
    this.frame(elapsed);
  }

  /** Due timers, then tweens and animations, then what was called for the end of the frame, then the picture. */
  frame(elapsed: number): void {
    this.lastFrameMs = elapsed;
    timer._update(elapsed);
    const scaled = elapsed * timer.scale;
    Tween._update(scaled);
    // What begins while the others move has its turn in the next frame, also when it ends and begins again.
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
    this.input.seen();
  }

  /** False for what lies in a closed window. */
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

  /** The window has this size in device pixels, `ratio` of which make a pixel of the page. */
  resize(pixelWidth: number, pixelHeight: number, ratio = 1): void {
    const byWidth = pixelWidth / this.designWidth;
    const byHeight = pixelHeight / this.designHeight;
    if (this.scaleMode === 'exactfit') {
      this.root.scale.set(byWidth, byHeight);
      this.scale = Math.min(byWidth, byHeight);
      this.width = this.designWidth;
      this.height = this.designHeight;
    } else {
      this.scale = Math.min(byWidth, byHeight);
      this.root.scale.set(this.scale);
      this.width = Math.round(pixelWidth / this.scale);
      this.height = Math.round(pixelHeight / this.scale);
    }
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
