import type { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { Point } from '../grid';

/** Map pixels that the view must move before the interface slides away, and milliseconds until it does. */
const SLIDE_DISTANCE = 400;
const SLIDE_DELAY_MS = 500;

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
  /** 0 no change yet, 1 the interface slides away, 2 it comes back. */
  CurrHideAniTimeStatus: 0 | 1 | 2 = 0;
  HideAniPlayTime = 0;
  private HidebeginPos: Point | null = null;

  constructor(private readonly change: Change) {}

  private changeSoon(variant: number, show: boolean, atOnce: boolean): void {
    timer.clear(this, this.change);
    if (atOnce) this.change(variant, show, true);
    else timer.once(SLIDE_DELAY_MS, this, this.change, [variant, show, true]);
    this.CurrHideAniTimeStatus = show ? 2 : 1;
  }

  /** The view has moved: `corner` is its upper left corner. `isStill` means that the player is not dragging the map. */
  move(variant: number, corner: Point, isStill: boolean, isPlaying: boolean): void {
    if (this.CurrHideAniTimeStatus === 1 || isStill) return;
    if (isPlaying) return this.changeSoon(variant, false, true);
    this.HidebeginPos ??= corner;
    const distance = Math.hypot(corner.x - this.HidebeginPos.x, corner.y - this.HidebeginPos.y);
    if (distance > SLIDE_DISTANCE) this.changeSoon(variant, false, false);
  }

  end(variant: number, isPlaying: boolean): void {
    if (this.CurrHideAniTimeStatus === 2) return;
    this.HidebeginPos = null;
    this.changeSoon(variant, true, isPlaying);
  }

  stop(): void {
    timer.clear(this, this.change);
  }
}
