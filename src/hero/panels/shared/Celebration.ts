import { Callback } from '../../../engine/Callback';
import { timer } from '../../../engine/Timers';
import type { Transition } from '../../../engine/ui/Transition';
import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';
import { QF_Window } from '../../../ui/framework/QF_Window';
import type { AnyComponent, ComponentName } from '../../../engine/ui/UiShapes';

/** Milliseconds after which a tap closes the window even if the opening animation has not ended. */
const MAX_OPENING_MS = 3000;

/**
 * A full-screen window that shows what a hero has gained. A tap closes it, but only after the opening animation, and
 * when a new star has appeared.
 */
export abstract class Celebration<out K extends ComponentName = AnyComponent> extends QF_Window<K> {
  private hasOpened = false;

  constructor(component: K) {
    super(component, { mode: 'full' });
    this.view.onClick(this, () => this.hasOpened && this.onTap());
  }

  /**
   * Plays the opening animation. Taps do nothing until it has ended, or with `msUntilStar` until that time has passed:
   * the new star appears later than the rest.
   */
  protected celebrate(opening: Transition, flash?: UiMovieClip, msUntilStar = 0): void {
    timer.clearAll(this);
    this.allowClosing(false);
    flash?.playOnce();
    opening.play(msUntilStar ? undefined : Callback.of(this, this.finishOpening));
    timer.once(msUntilStar || MAX_OPENING_MS, this, this.finishOpening);
  }

  /** Called for a tap after the opening animation. */
  protected onTap(): void {
    this.closeInterfaceAndRestore();
  }

  /** Called when the opening animation has ended. */
  protected onOpened?(): void;

  /** Called at the end of the opening animation and, in case it has not ended, after `MAX_OPENING_MS`. */
  private finishOpening(): void {
    if (this.hasOpened) return;
    this.onOpened?.();
    this.allowClosing(true);
  }

  /** Lets taps close the window, and shows the text "Tap to go on". */
  private allowClosing(isAllowed: boolean): void {
    this.hasOpened = isAllowed;
    this.setMaskClick(isAllowed);
    const hint = this.view.findChild('text_close');
    if (hint) hint.visible = isAllowed;
  }
}
