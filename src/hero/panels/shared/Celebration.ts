import { Callback } from '../../../engine/Callback';
import { timer } from '../../../engine/Timers';
import type { Transition } from '../../../engine/ui/Transition';
import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';
import { QF_Window } from '../../../ui/framework/QF_Window';
import type { AnyComponent, ComponentName } from '../../../engine/ui/UiShapes';

/** Milliseconds after which a tap closes the window even if the opening animation has not ended. */
const MAX_OPENING_MS = 3000;

/** A full-screen window that shows what a hero has gained. A tap closes it, but only after the opening animation. */
export abstract class Celebration<out K extends ComponentName = AnyComponent> extends QF_Window<K> {
  private hasOpened = false;

  constructor(component: K) {
    super(component, { mode: 'full' });
    this.view.onClick(this, () => this.hasOpened && this.onTap());
  }

  /** Plays the opening animation. Taps do nothing until it has ended. */
  protected celebrate(opening: Transition, flash?: UiMovieClip): void {
    timer.clearAll(this);
    this.hasOpened = false;
    this.setMaskClick(false);
    flash?.playOnce();
    opening.play(Callback.of(this, this.finishOpening));
    timer.once(MAX_OPENING_MS, this, this.finishOpening);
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
    this.hasOpened = true;
    this.setMaskClick(true);
  }
}
