import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import type { Point } from '../grid';

// While the player moves a field map, the whole interface slides off the screen, and it comes back when the map stands
// still. The map calls `MapMove` and `MapMoveEnd`, which decide when the interface slides. `MainUIChange` then plays the
// animation in all parts of the interface. Each map `variant` has its own animation.

/**
 * `SLIDE_DISTANCE`: map pixels that the view must move before the interface slides off the screen. `SLIDE_DELAY_MS`:
 * milliseconds from then until the animation starts.
 */
const SLIDE_DISTANCE = 400;
const SLIDE_DELAY_MS = 500;
/** Offset in seconds that is longer than every animation, so that the interface is at its final place at once. */
const ANIMATION_END = 999;

enum Slide {
  NONE,
  AWAY,
  BACK,
}

/** Slides the interface of the field maps off the screen, and back. */
export class MapSlide {
  /** Whether the interface is on the screen, or on its way back to it. */
  CurrHideAniStatus = true;
  /** Direction in which the interface has moved last, is moving, or will move after `SLIDE_DELAY_MS`. */
  CurrHideAniTimeStatus = Slide.NONE;
  /** Server time at which the last animation began. */
  HideAniPlayTime = 0;
  /** Upper left corner of the view when the player began to move the map. */
  private HidebeginPos: Point | null = null;

  /** `view`: the left part of the interface, which has the same animations as all other parts. */
  constructor(private readonly view: UiOf<'MainInterface/MainInterface_RMapLeft'>) {}

  /**
   * Called when the view has moved. `x`, `y`: upper left corner of the view in map pixels. `isStill`: the player is not
   * dragging the map.
   */
  MapMove(variant: number, x: number, y: number, isStill: boolean): void {
    if (this.CurrHideAniTimeStatus === Slide.AWAY || isStill) return;
    // The interface is just coming back: send it away again at once.
    if (this.isSliding(variant)) return this.startSlide(variant, Slide.AWAY, 0);
    this.HidebeginPos ??= { x, y };
    const distance = Math.hypot(x - this.HidebeginPos.x, y - this.HidebeginPos.y);
    if (distance > SLIDE_DISTANCE) this.startSlide(variant, Slide.AWAY, SLIDE_DELAY_MS);
  }

  /** Called when the map has stopped moving: the interface comes back. */
  MapMoveEnd(variant: number): void {
    if (this.CurrHideAniTimeStatus === Slide.BACK) return;
    this.HidebeginPos = null;
    this.startSlide(variant, Slide.BACK, this.isSliding(variant) ? 0 : SLIDE_DELAY_MS);
  }

  private isSliding(variant: number): boolean {
    return this.view.getTransition(transitionOf(variant)).playing;
  }

  /** Slides the interface after a delay in milliseconds, and forgets a slide that was to begin later. */
  private startSlide(variant: number, direction: Slide, delay: number): void {
    const show = direction === Slide.BACK;
    timer.clear(this, this.MainUIChange);
    if (delay) timer.once(delay, this, this.MainUIChange, [variant, show, true]);
    else this.MainUIChange(variant, show, true);
    this.CurrHideAniTimeStatus = direction;
  }

  /**
   * Slides the whole interface off the screen, or back (`show`). An interface that is still sliding turns round where it is.
   * If not `animated`, the interface is at its final place at once.
   */
  MainUIChange(variant: number, show: boolean, animated = false): void {
    const isThereOrOnItsWay = this.CurrHideAniStatus === show;
    if (animated && isThereOrOnItsWay) return;
    this.CurrHideAniStatus = show;

    const name = transitionOf(variant);
    // An interface that is still sliding has come only a part of the way. The opposite animation begins at this point.
    const { playing: isTurnedBack, duration } = this.view.getTransition(name);
    const secondsPassed = Math.max(0, CharData.time - this.HideAniPlayTime);
    const turningPoint = isTurnedBack ? Math.max(0, duration - secondsPassed) : 0;
    const secondsToSkip = animated ? turningPoint : ANIMATION_END;
    ManageBasis.classes.MainInterface.playGroups(name, show, secondsToSkip, () => this.MainUIChangeEnd(variant));
    // During the animation, notifies the classes that avoid the places of the interface in each frame.
    this.reportMovement();
    if (animated) timer.frameLoop(1, this, this.reportMovement);
    GameEventManager.event(E.MAP_HIDE_ANI_CHANGE, [variant, show, secondsToSkip]);
    this.HideAniPlayTime = CharData.time;
  }

  private reportMovement(): void {
    GameEventManager.event(E.RMAP_CHANGE_UI, [true]);
  }

  /** Called when a part of the interface has reached its place. */
  private MainUIChangeEnd(variant: number): void {
    if (!this.isSliding(variant)) timer.clear(this, this.reportMovement);
    GameEventManager.event(E.RMAP_CHANGE_UI);
  }

  /** Forgets a slide that was to begin later. */
  stop(): void {
    timer.clear(this, this.MainUIChange);
  }
}

const transitionOf = (variant: number) => (variant ? 'ani_hide1' : 'ani_hide');
