import type { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { Point } from '../grid';

/** Map pixels that the view moves before the interface makes room, and the pause before it does. */
const FAR = 400;
const PAUSE = 500;

type Change = (variant: number, show: boolean, animated: boolean) => void;

/** A part of the interface makes room, or comes back; `offset` in seconds. Nobody presses what he does not see. */
export function slideAway(view: UiComponent, name: string, show: boolean, offset: number, done?: Callback): void {
  const transition = view.findTransition(name);
  if (!transition) return;
  view.touchable = show;
  if (show) transition.playReverse(done, 1, 0, offset);
  else transition.play(done, 1, 0, offset);
}

/** Whether the interface lies over the map, or has made room while the player moves it. */
export class MapSlide {
  CurrHideAniStatus = true;
  /** 0 nothing yet, 1 it goes away, 2 it comes back. */
  CurrHideAniTimeStatus: 0 | 1 | 2 = 0;
  HideAniPlayTime = 0;
  private HidebeginPos: Point | null = null;

  constructor(private readonly change: Change) {}

  private turn(variant: number, show: boolean, atOnce: boolean): void {
    timer.clear(this, this.change);
    if (atOnce) this.change(variant, show, true);
    else timer.once(PAUSE, this, this.change, [variant, show, true]);
    this.CurrHideAniTimeStatus = show ? 2 : 1;
  }

  /** The view's corner is here now; `isStill` when nothing but a jump has moved it. */
  move(variant: number, corner: Point, isStill: boolean, isPlaying: boolean): void {
    if (this.CurrHideAniTimeStatus === 1 || isStill) return;
    if (isPlaying) return this.turn(variant, false, true);
    this.HidebeginPos ??= corner;
    const distance = Math.hypot(corner.x - this.HidebeginPos.x, corner.y - this.HidebeginPos.y);
    if (distance > FAR) this.turn(variant, false, false);
  }

  end(variant: number, isPlaying: boolean): void {
    if (this.CurrHideAniTimeStatus === 2) return;
    this.HidebeginPos = null;
    this.turn(variant, true, isPlaying);
  }

  stop(): void {
    timer.clear(this, this.change);
  }
}
