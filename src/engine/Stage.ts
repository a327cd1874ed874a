import { Container, type PointData } from 'pixi.js';
import { Input } from './Input';
import { platform } from './Platform';
import { FrameLoop } from './FrameLoop';

/**
 * The visible area, in stage units.
 * Events: 'resize', 'focus', 'blur', 'visibility', 'keydown', 'keyup' and all pointer events that no node has stopped.
 */
export class Stage extends FrameLoop {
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
  focused = true;
  shown = true;
  /**
   * Whether frames are drawn. Test pages that need no picture set the global `undrawn`, because drawing is most of
   * their work.
   */
  drawing = !('undrawn' in globalThis);
  /** The text field that the player types in, if any. */
  keyboardFocus: { blur(): void } | null = null;
  /**
   * Whether the player was typing when the last press began. Such a press beside a window only closes the keyboard; the
   * window stays open.
   */
  endsWriting = false;

  private cursorHook: ((clickable: boolean) => void) | null = null;

  get touches(): PointData[] {
    return this.input.touches;
  }

  protected override endFrame(): void {
    if (this.drawing) platform.render?.(this.root);
    this.input.onFrameDrawn();
  }

  /** Whether a node is on the stage. Nodes of a closed window are not. */
  holds(node: Container): boolean {
    let top = node;
    while (top.parent) top = top.parent;
    return top === this.root;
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
