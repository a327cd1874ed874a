import { Callback } from '../../../engine/Callback';
import { timer } from '../../../engine/Timers';
import type { Transition } from '../../../engine/ui/Transition';
import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';
import { QF_Window } from '../../../ui/framework/QF_Window';
import type { AnyComponent, ComponentName } from '../../../engine/ui/UiShapes';

/** Whatever becomes of the opening, nobody is held longer than this. */
const AT_MOST = 3000;

/** A whole screen for what a hero has won. A tap closes it, but not before its opening has been seen. */
export abstract class Celebration<out K extends ComponentName = AnyComponent> extends QF_Window<K> {
  private seen = false;

  constructor(component: K) {
    super(component, { mode: 'full' });
    this.view.onClick(this, () => this.seen && this.goOn());
  }

  protected celebrate(opening: Transition, flash?: UiMovieClip): void {
    timer.clearAll(this);
    this.seen = false;
    this.setMaskClick(false);
    flash?.setPlaySettings();
    opening.play(Callback.of(this, this.wasSeen));
    timer.once(AT_MOST, this, this.wasSeen);
  }

  /** A tap after the opening. */
  protected goOn(): void {
    this.closeInterfaceAndRestore();
  }

  /** The opening has ended. */
  protected opened?(): void;

  private wasSeen(): void {
    if (this.seen) return;
    this.opened?.();
    this.seen = true;
    this.setMaskClick(true);
  }
}
