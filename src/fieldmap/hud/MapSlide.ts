import type { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { Point } from '../grid';

/**
 * `SLIDE_DISTANCE`: map pixels that the view must move before the interface slides off the screen. `SLIDE_DELAY_MS`:
 * milliseconds from then until the animation starts.
 */
const SLIDE_DISTANCE = 400;
const SLIDE_DELAY_MS = 500;

enum Slide {
  NONE,
  AWAY,
  BACK,
}

type Change = (variant: number, show: boolean, animated: boolean) => void;

/**
 * Slides a part of the interface off the screen, or back (`show`). The animation starts at `offset` seconds. A part
 * that is off the screen cannot be pressed.
 */
export function slideAway(view: UiComponent, name: string, show: boolean, offset: number, done?: Callback): void {
  const transition = view.findTransition(name);
  if (!transition) return;
  view.touchable = show;
  if (show) transition.playReverse(done, 1, 0, offset);
  else transition.play(done, 1, 0, offset);
}

/** Decides when the interface slides off the screen while the player moves the map, and when it returns. */
export class MapSlide {
  CurrHideAniStatus = true;
  /** Direction in which the interface has moved last, is moving, or will move after `SLIDE_DELAY_MS`. */
  CurrHideAniTimeStatus = Slide.NONE;
  HideAniPlayTime = 0;
  private HidebeginPos: Point | null = null;

  constructor(private readonly change: Change) {}

  /** Slides the interface after a delay in milliseconds, and forgets a slide that was to begin later. */
  private startSlide(variant: number, direction: Slide, delay: number): void {
    const show = direction === Slide.BACK;
    timer.clear(this, this.change);
    if (delay) timer.once(delay, this, this.change, [variant, show, true]);
    else this.change(variant, show, true);
    this.CurrHideAniTimeStatus = direction;
  }

  /**
   * Called when the view has moved. `corner`: upper left corner of the view in map pixels. `isStill`: the player is not
   * dragging the map. `isPlaying`: the interface is already sliding.
   */
  move(variant: number, corner: Point, isStill: boolean, isPlaying: boolean): void {
    if (this.CurrHideAniTimeStatus === Slide.AWAY || isStill) return;
    // The interface is just coming back: send it away again at once.
    if (isPlaying) return this.startSlide(variant, Slide.AWAY, 0);
    this.HidebeginPos ??= corner;
    const distance = Math.hypot(corner.x - this.HidebeginPos.x, corner.y - this.HidebeginPos.y);
    if (distance > SLIDE_DISTANCE) this.startSlide(variant, Slide.AWAY, SLIDE_DELAY_MS);
  }

  /** Called when the map has stopped moving: the interface comes back. */
  end(variant: number, isPlaying: boolean): void {
    if (this.CurrHideAniTimeStatus === Slide.BACK) return;
    this.HidebeginPos = null;
    this.startSlide(variant, Slide.BACK, isPlaying ? 0 : SLIDE_DELAY_MS);
  }

  stop(): void {
    timer.clear(this, this.change);
  }
}
