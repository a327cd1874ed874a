import type { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { Point } from '../grid';

/** Map pixels that the view must move before the interface slides away, and milliseconds until it does. */
const SLIDE_DISTANCE = 400;
const SLIDE_DELAY_MS = 500;

enum Slide {
  NONE,
  AWAY,
  BACK,
}

type Change = (variant: number, show: boolean, animated: boolean) => void;

/**
 * Slides a part of the interface away or back. The animation starts at `offset` seconds. A part that is away cannot be
 * pressed.
 */
export function slideAway(view: UiComponent, name: string, show: boolean, offset: number, done?: Callback): void {
  const transition = view.findTransition(name);
  if (!transition) return;
  view.touchable = show;
  if (show) transition.playReverse(done, 1, 0, offset);
  else transition.play(done, 1, 0, offset);
}

/** Decides when the interface slides away while the player moves the map, and when it comes back. */
export class MapSlide {
  CurrHideAniStatus = true;
  /** The last change that was started or scheduled. */
  CurrHideAniTimeStatus = Slide.NONE;
  HideAniPlayTime = 0;
  private HidebeginPos: Point | null = null;

  constructor(private readonly change: Change) {}

  private startChange(variant: number, show: boolean, atOnce: boolean): void {
    timer.clear(this, this.change);
    if (atOnce) this.change(variant, show, true);
    else timer.once(SLIDE_DELAY_MS, this, this.change, [variant, show, true]);
    this.CurrHideAniTimeStatus = show ? Slide.BACK : Slide.AWAY;
  }

  /** The view has moved: `corner` is its upper left corner. `isStill` means that the player is not dragging the map. */
  move(variant: number, corner: Point, isStill: boolean, isPlaying: boolean): void {
    if (this.CurrHideAniTimeStatus === Slide.AWAY || isStill) return;
    if (isPlaying) return this.startChange(variant, false, true);
    this.HidebeginPos ??= corner;
    const distance = Math.hypot(corner.x - this.HidebeginPos.x, corner.y - this.HidebeginPos.y);
    if (distance > SLIDE_DISTANCE) this.startChange(variant, false, false);
  }

  end(variant: number, isPlaying: boolean): void {
    if (this.CurrHideAniTimeStatus === Slide.BACK) return;
    this.HidebeginPos = null;
    this.startChange(variant, true, isPlaying);
  }

  stop(): void {
    timer.clear(this, this.change);
  }
}
